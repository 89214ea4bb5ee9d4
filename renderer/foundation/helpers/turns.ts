/** Sends requests one after another, so that an older one never has the last word. */
export function createTurns() {
  let last: Promise<unknown> = Promise.resolve()
  return <Answer>(request: () => Promise<Answer>): Promise<Answer> => {
    const answer = last.then(request)
    last = answer.catch(() => undefined)
    return answer
  }
}
