import { setTimeout as sleep } from 'node:timers/promises'

/** Error codes that Windows returns while another program, such as a virus scanner, has locked a file. */
const LOCKED_CODES: unknown[] = ['EPERM', 'EACCES', 'EBUSY']
const RETRY_DELAY_MS = 250

/** Whether a file operation has failed because another program has locked the file. */
export const isFileLockedError = (error: unknown): boolean =>
  error instanceof Error && 'code' in error && LOCKED_CODES.includes(error.code)

/**
 * Runs a file operation, and repeats it as long as another program has locked the file. After the timeout,
 * throws the error of the file operation.
 */
export async function retryWhileFileLocked<T>(action: () => Promise<T>, timeoutMs = 15_000): Promise<T> {
  const deadline = Date.now() + timeoutMs
  for (;;) {
    try {
      return await action()
    } catch (error) {
      if (!isFileLockedError(error) || Date.now() > deadline) throw error
      await sleep(RETRY_DELAY_MS)
    }
  }
}
