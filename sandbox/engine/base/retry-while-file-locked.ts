import { getErrorCode } from './error-code'

const LIMIT_MS = 5000
const PAUSE_MS = 20

/**
 * Calls `changeFile`. If another program, such as a virus scanner on Windows, has locked the file, tries
 * again for up to five seconds.
 */
export function retryWhileFileLocked(changeFile: () => void): void {
  const end = Date.now() + LIMIT_MS
  for (;;) {
    try {
      return changeFile()
    } catch (error) {
      const isLocked = ['EPERM', 'EACCES', 'EBUSY'].includes(String(getErrorCode(error)))
      if (!isLocked || Date.now() > end) throw error
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS)
    }
  }
}
