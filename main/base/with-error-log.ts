import { log } from './log'

/**
 * Runs `work`. If it fails, logs the error and throws it again, so that the page
 * that made the request gets it too.
 */
export async function withErrorLog<T>(errorText: string, work: () => T | Promise<T>): Promise<T> {
  try {
    return await work()
  } catch (error) {
    log.error(errorText, error)
    throw error
  }
}
