import { Modal, type ModalFuncProps, type ModalProps } from 'ant-design-vue'
import { h, mergeProps, type FunctionalComponent } from 'vue'
import { t } from '../i18n/i18n'
import { modal } from './feedback'

const manners = { centered: true, keyboard: false }

const GlobalModalDialog: FunctionalComponent<ModalProps> = (_props, { attrs, slots }) =>
  h(Modal, mergeProps({ class: 'global-modal', ...manners }, attrs), slots)
// Attributes are passed on by hand, the dialog's listeners among them.
GlobalModalDialog.inheritAttrs = false

type Kind = 'confirm' | 'info' | 'success' | 'error' | 'warning'
const opener = (kind: Kind) => (options: ModalFuncProps) => modal[kind]({ ...manners, ...options })

/** The client's dialog: centred, and not closed by the Escape key. As a component, and to be called. */
export const GlobalModal = Object.assign(GlobalModalDialog, {
  confirm: opener('confirm'),
  info: opener('info'),
  success: opener('success'),
  error: opener('error'),
  warning: opener('warning'),
  warn: opener('warning'),
  destroyAll: Modal.destroyAll,
})

/** Asks the user; true once they have agreed and `onOk` is done. While that fails, the question stays. */
export function confirm({ onOk, onCancel, ...options }: ModalFuncProps): Promise<boolean> {
  return new Promise((resolve) => {
    GlobalModal.confirm({
      ...options,
      async onOk() {
        await onOk?.()
        resolve(true)
      },
      onCancel() {
        onCancel?.()
        resolve(false)
      },
    })
  })
}

export const confirmDelete = (content: ModalFuncProps['content']) =>
  confirm({ title: t('delete'), content, okButtonProps: { danger: true } })
