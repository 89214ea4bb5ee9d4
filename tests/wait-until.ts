import { setTimeout as sleep } from 'node:timers/promises'

const TIME_LIMIT = 45_000

/** Asks until there is an answer. Unlike the test runner's own it works in a plain script too. */
export async function waitUntil<T>(what: string, find: () => T | Promise<T>) {
  const deadline = Date.now() + TIME_LIMIT
  while (Date.now() < deadline) {
    const found = await find()
    if (found) return found
    await sleep(50)
  }
  throw new Error(`Waited in vain for ${what}.`)
}
