import { log } from './log'

/** Logs a failure before it goes on to the page that asked. */
export async function logged<T>(complaint: string, work: () => T | Promise<T>): Promise<T> {
  try {
    return await work()
  } catch (error) {
    log.error(complaint, error)
    throw error
  }
}
