import { setTimeout as sleep } from 'node:timers/promises'

/** What Windows answers while another program, such as a virus scanner, looks into a file. */
const HELD_CODES: unknown[] = ['EPERM', 'EACCES', 'EBUSY']
const PAUSE_MS = 250

export const isHeld = (error: unknown) =>
  error instanceof Error && 'code' in error && HELD_CODES.includes(error.code)

/** Tries again for a while what fails only because its file is held. */
export async function patiently<T>(act: () => Promise<T>, limitMs = 15_000): Promise<T> {
  const end = Date.now() + limitMs
  for (;;) {
    try {
      return await act()
    } catch (error) {
      if (!isHeld(error) || Date.now() > end) throw error
      await sleep(PAUSE_MS)
    }
  }
}
