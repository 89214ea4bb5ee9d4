import { Modal, message as staticMessage } from 'ant-design-vue'

/** What the kit offers both without a page and in its application context. */
type Toasts = Pick<
  typeof staticMessage,
  'info' | 'success' | 'error' | 'warning' | 'loading' | 'open' | 'destroy'
>
type Dialogs = Pick<typeof Modal, 'confirm' | 'info' | 'success' | 'error' | 'warning'>

/**
 * Toasts and confirmation dialogs for all code, inside components and outside. They follow the
 * page's theme and language from the moment on that the page hands them over.
 */
export let message: Toasts = staticMessage
export let dialogs: Dialogs = Modal

let repeats = 0

/** Shows equal toasts once: in an outage, every request that fails says the same. */
function withoutRepeats(toasts: Toasts): Toasts {
  const once =
    (type: 'info' | 'success' | 'error' | 'warning' | 'loading'): Toasts['info'] =>
    (content, ...rest) => {
      if (typeof content !== 'string') return toasts[type](content, ...rest)
      // The mark lets one that is still shown begin its time anew.
      const notice = { content, key: `${type} ${content}`, updateMark: ++repeats }
      return toasts[type](notice, ...rest)
    }
  return {
    ...toasts,
    info: once('info'),
    success: once('success'),
    error: once('error'),
    warning: once('warning'),
    loading: once('loading'),
  }
}

/** Takes over the functions of the page's application context. */
export function useFeedbackOf(app: { message: Toasts; dialogs: Dialogs }): void {
  message = withoutRepeats(app.message)
  dialogs = app.dialogs
}
