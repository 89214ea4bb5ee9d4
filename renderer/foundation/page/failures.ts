import type { App } from 'vue'
import { t } from '../i18n/i18n'
import { message } from './feedback'

/** Ends an action of whose failure the user has been told already. What requests reject with is one, too. */
export class ToldError extends Error {}

/** As the browser and the code editor name what was called off. */
const CANCELLED = ['AbortError', 'Canceled']

/**
 * Whether the user knows of a failure, or has called the action off. Refusals of forms and of the account service are
 * plain objects.
 */
function isTold(failure: unknown): boolean {
  if (!(failure instanceof Error)) return true
  return failure instanceof ToldError || CANCELLED.includes(failure.name)
}

/** For `catch`, where a failure that was told needs nothing more. Any other goes on to the page's handler. */
export function ignoreTold(failure: unknown): void {
  if (!isTold(failure)) throw failure
}

/** Logs and tells what nobody expected. For `catch`, where the work goes on without what has failed. */
export function reportFailure(failure: unknown): undefined {
  if (isTold(failure)) return
  console.error(failure)
  void message.error({ content: t('unexpectedFailure'), key: 'unexpectedFailure' })
}

/** What nobody else has handled is logged, and the user learns that something went wrong. */
export function reportFailuresOf(app: App): void {
  app.config.errorHandler = reportFailure
  window.addEventListener('unhandledrejection', (event) => {
    event.preventDefault()
    reportFailure(event.reason)
  })
  // Without an error of its own, it is a notice of the browser's, as of an observer that was called again.
  window.addEventListener('error', (event) => event.error && reportFailure(event.error))
}
