import type { App } from 'vue'
import { t } from '../i18n/i18n'
import { message } from './feedback'

/**
 * An error that the user already knows about. Throw this error to end an action without showing another
 * message. Failed requests reject with errors of this class, too.
 */
export class ReportedError extends Error {}

/**
 * Errors with these names mean that an action was cancelled. They come from the browser and from the code
 * editor.
 */
const CANCELLED = ['AbortError', 'Canceled']

/**
 * Returns whether the user doesn't have to be informed about a failure, because a message was already
 * displayed or the user has cancelled the action. Values that are no `Error` come from forms and from the
 * sign-in, which display their failures themselves.
 */
function isKnownToUser(failure: unknown): boolean {
  if (!(failure instanceof Error)) return true
  return failure instanceof ReportedError || CANCELLED.includes(failure.name)
}

/**
 * Pass this function to `catch` if there is nothing else to do after a failure. Failures that the user
 * already knows about are ignored. All others are thrown again, so that the page's global error handler
 * reports them.
 */
export function rethrowUnlessReported(failure: unknown): void {
  if (!isKnownToUser(failure)) throw failure
}

/**
 * Writes an unexpected failure to the log and shows an error message. Pass this function to `catch` if the
 * code can continue without the result of the failed action.
 */
export function reportFailure(failure: unknown): undefined {
  if (isKnownToUser(failure)) return
  console.error(failure)
  void message.error({ content: t('unexpectedFailure'), key: 'unexpectedFailure' })
}

/**
 * Installs the global error handlers of a page. If no other code handles a failure, they write it to the log
 * and show an error message.
 */
export function reportUnhandledFailures(app: App): void {
  app.config.errorHandler = reportFailure
  window.addEventListener('unhandledrejection', (event) => {
    event.preventDefault()
    reportFailure(event.reason)
  })
  // Some events contain no `error`. They are only warnings of the browser, such as "ResizeObserver loop
  // completed with undelivered notifications", so they are ignored.
  window.addEventListener('error', (event) => event.error && reportFailure(event.error))
}
