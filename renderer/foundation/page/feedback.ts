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
export let modal: Dialogs = Modal

/** Takes over the functions of the kit's application context, as its `App.useApp` answers them. */
export function useFeedbackOf(app: { message: Toasts; modal: Dialogs }): void {
  message = app.message
  modal = app.modal
}
