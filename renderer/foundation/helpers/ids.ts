/** Returns a random identifier in the format of a version 4 UUID. */
export function generateUuid(): string {
  let time = Date.now()
  return 'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (placeholder) => {
    // Adds a random number to the lowest hexadecimal digit of the remaining time. The next line
    // moves on to the following digit.
    const digit = Math.floor((time + Math.random() * 16) % 16)
    time = Math.floor(time / 16)
    // A "y" must become 8, 9, a or b: 6 gives (6 & 3) | 8 = 10, written as "a".
    return (placeholder === 'x' ? digit : (digit & 3) | 8).toString(16)
  })
}

export function diffIds<Id>(oldIds: readonly Id[], newIds: readonly Id[]): { deleteIds: Id[]; addIds: Id[] } {
  const before = new Set(oldIds)
  const after = new Set(newIds)
  return {
    deleteIds: oldIds.filter((id) => !after.has(id)),
    addIds: newIds.filter((id) => !before.has(id)),
  }
}
