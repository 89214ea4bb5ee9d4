import { Modal, message as staticMessage } from 'ant-design-vue'

/**
 * The functions of Ant Design Vue that show short messages. They exist as static functions, and as a result
 * of `App.useApp()`. This type fits both.
 */
type Toasts = Pick<
  typeof staticMessage,
  'info' | 'success' | 'error' | 'warning' | 'loading' | 'open' | 'destroy'
>
type Dialogs = Pick<typeof Modal, 'confirm' | 'info' | 'success' | 'error' | 'warning'>

/**
 * Functions that show short messages and dialogs. When a page starts, it replaces them by others, which know
 * the theme and the language of the page.
 */
export let message: Toasts = staticMessage
export let dialogs: Dialogs = Modal

let updateCount = 0

/**
 * If the same message is shown several times, the user sees it only once. During an outage, for example,
 * every failed request shows the same message.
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
 * Sets the functions that show messages and dialogs. Each page passes the functions of its `App` component,
 * because the static functions of Ant Design Vue don't know the theme and the language of the page.
 */
export function setFeedbackFunctions(app: { message: Toasts; dialogs: Dialogs }): void {
  message = withoutRepeats(app.message)
  dialogs = app.dialogs
}
