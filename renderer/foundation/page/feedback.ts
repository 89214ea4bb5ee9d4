import { Modal, message as staticMessage } from 'ant-design-vue'

/** The functions that Ant Design Vue offers in two ways: as static functions, and through `App.useApp()`. */
type Toasts = Pick<
  typeof staticMessage,
  'info' | 'success' | 'error' | 'warning' | 'loading' | 'open' | 'destroy'
>
type Dialogs = Pick<typeof Modal, 'confirm' | 'info' | 'success' | 'error' | 'warning'>

/**
 * Functions that show messages and dialogs, for use inside and outside of components. Until the page replaces
 * them, they are the static functions of Ant Design Vue, which don't know the theme and language of the page.
 */
export let message: Toasts = staticMessage
export let dialogs: Dialogs = Modal

let updateCount = 0

/**
 * Combines equal messages into one. During an outage, for example, every failed request shows the same
 * message.
 */
function withoutRepeats(toasts: Toasts): Toasts {
  const showOnce =
    (type: 'info' | 'success' | 'error' | 'warning' | 'loading'): Toasts['info'] =>
    (content, ...rest) => {
      if (typeof content !== 'string') return toasts[type](content, ...rest)
      // A new `updateMark` restarts the display time of a message that is still visible.
      const notice = { content, key: `${type} ${content}`, updateMark: ++updateCount }
      return toasts[type](notice, ...rest)
    }
  return {
    ...toasts,
    info: showOnce('info'),
    success: showOnce('success'),
    error: showOnce('error'),
    warning: showOnce('warning'),
    loading: showOnce('loading'),
  }
}

/**
 * Replaces the static functions of Ant Design Vue by those of the page's `App` component, which know the
 * theme and language of the page. Not a composable.
 */
export function setFeedbackFunctions(app: { message: Toasts; dialogs: Dialogs }): void {
  message = withoutRepeats(app.message)
  dialogs = app.dialogs
}
