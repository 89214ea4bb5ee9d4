import { log } from './log'

/**
 * Runs a function that a page has requested. If the function fails, the error is written to the log and
 * thrown again, so that the page receives the error, too.
 */
export async function runAndLogError<T>(errorText: string, action: () => T | Promise<T>): Promise<T> {
  try {
    return await action()
  } catch (error) {
    log.error(errorText, error)
    throw error
  }
}
