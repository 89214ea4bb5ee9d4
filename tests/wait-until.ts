import { setTimeout as sleep } from 'node:timers/promises'

const TIME_LIMIT = 45_000

/**
 * Calls `find` repeatedly until it returns a truthy value, and returns this value. Unlike `vi.waitUntil`,
 * this function also works in scripts that run without Vitest.
 */
export async function waitUntil<T>(what: string, find: () => T | Promise<T>) {
  const deadline = Date.now() + TIME_LIMIT
  while (Date.now() < deadline) {
    const found = await find()
    if (found) return found
    await sleep(50)
  }
  throw new Error(`Waited in vain for ${what}.`)
}
