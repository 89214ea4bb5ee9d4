import type { App } from 'vue'
import { t } from '../i18n/i18n'
import { message } from './feedback'

/**
 * An error that the user has already been informed about. Code can throw it to end an action without another
 * message. Failed requests reject with errors of this class, too.
 */
export class ReportedError extends Error {}

/** The names of the errors with which the browser and the code editor report that an action was cancelled. */
const CANCELLED = ['AbortError', 'Canceled']

/**
 * Returns whether the user already knows about a failure, or has cancelled the action. Forms and the account
 * service show their failures to the user, and reject with plain objects instead of errors.
 */
function isKnownToUser(failure: unknown): boolean {
  if (!(failure instanceof Error)) return true
  return failure instanceof ReportedError || CANCELLED.includes(failure.name)
}

/**
 * Pass this function to `catch` if nothing else has to be done after a failure. Failures that the user
 * already knows about are ignored. All others are thrown again and reach the global error handler of the
 * page.
 */
export function ignoreReportedFailure(failure: unknown): void {
  if (!isKnownToUser(failure)) throw failure
}

/**
 * Logs an unexpected failure and shows an error message. Pass this function to `catch` if the code can
 * continue without the result of the failed action.
 */
export function reportFailure(failure: unknown): undefined {
  if (isKnownToUser(failure)) return
  console.error(failure)
  void message.error({ content: t('unexpectedFailure'), key: 'unexpectedFailure' })
}

/**
 * Installs the global error handlers of a page. They log every failure that no other code has handled, and
 * show an error message.
 */
export function reportUnhandledFailures(app: App): void {
  app.config.errorHandler = reportFailure
  window.addEventListener('unhandledrejection', (event) => {
    event.preventDefault()
    reportFailure(event.reason)
  })
  // Events without an `error` are only notices of the browser, such as "ResizeObserver loop completed with
  // undelivered notifications".
  window.addEventListener('error', (event) => event.error && reportFailure(event.error))
}
