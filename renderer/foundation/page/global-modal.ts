import { Modal, type ModalFuncProps, type ModalProps } from 'ant-design-vue'
import { h, mergeProps, reactive, type FunctionalComponent } from 'vue'
import { useBusy } from '../helpers/use-busy'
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

interface Question extends ModalFuncProps {
  /** Takes the question back, which answers false. */
  signal?: AbortSignal
}

/** Asks the user; true once they have agreed and `onOk` is done. While that fails, the question stays. */
export function confirm({ onOk, onCancel, signal, ...options }: Question): Promise<boolean> {
  return new Promise((resolve) => {
    let isDone = false
    async function agree(): Promise<void> {
      // The button is still in reach while the question fades.
      if (isDone) return
      await onOk?.()
      isDone = true
      dialog.destroy()
      resolve(true)
    }
    // Not the kit's `onOk`: that throws a failure on, with nobody to catch it.
    const { isBusy, whileBusy } = useBusy()
    const onClick = () => void whileBusy(agree).catch(console.warn)
    const dialog = GlobalModal.confirm({
      ...options,
      okButtonProps: reactive({ ...options.okButtonProps, loading: isBusy, onClick }),
      onCancel() {
        onCancel?.()
        resolve(false)
      },
    })
    signal?.addEventListener('abort', () => {
      dialog.destroy()
      resolve(false)
    })
  })
}

export const confirmDelete = (content: ModalFuncProps['content']) =>
  confirm({ title: t('delete'), content, okButtonProps: { danger: true } })
