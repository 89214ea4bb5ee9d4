/**
 * Tells the newest question from older ones, whose answers come too late to count. Each call begins a question,
 * and answers whether that one is still the newest.
 */
export function createQuestions() {
  let newest = 0
  return () => {
    const own = ++newest
    return () => own === newest
  }
}
