import { errorCode } from './error-code'

const LIMIT_MS = 5000
const PAUSE_MS = 20

/** Tries again while another program, such as a virus scanner on Windows, holds the file. */
export function patiently(act: () => void): void {
  const end = Date.now() + LIMIT_MS
  for (;;) {
    try {
      return act()
    } catch (error) {
      const isHeld = ['EPERM', 'EACCES', 'EBUSY'].includes(String(errorCode(error)))
      if (!isHeld || Date.now() > end) throw error
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS)
    }
  }
}
