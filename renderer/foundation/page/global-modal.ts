import { Modal, type ModalFuncProps, type ModalProps } from 'ant-design-vue'
import { h, mergeProps, reactive, type FunctionalComponent } from 'vue'
import { useBusy } from '../helpers/use-busy'
import { t } from '../i18n/i18n'
import { ignoreTold } from './failures'
import { dialogs } from './feedback'
import { returnFocusLater } from './focus-return'

const manners = { centered: true, keyboard: false }

const GlobalModalDialog: FunctionalComponent<ModalProps> = (_props, { attrs, slots }) =>
  h(Modal, mergeProps({ class: 'global-modal', ...manners }, attrs), slots)
// Attributes are passed on by hand, the dialog's listeners among them.
GlobalModalDialog.inheritAttrs = false

type Kind = 'confirm' | 'info' | 'success' | 'error' | 'warning'
const opener = (kind: Kind) => (options: ModalFuncProps) =>
  dialogs[kind]({ ...manners, afterClose: returnFocusLater(), ...options })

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
    let isAnswered = false
    function answer(isAgreed: boolean): void {
      isAnswered = true
      dialog.destroy()
      resolve(isAgreed)
    }
    async function agree(): Promise<void> {
      // The buttons are still in reach while the question fades.
      if (isAnswered) return
      await onOk?.()
      answer(true)
    }
    // Not the kit's `onOk`: that throws a failure on, with nobody to catch it.
    const { isBusy, whileBusy } = useBusy()
    const onClick = () => void whileBusy(agree).catch(ignoreTold)
    const dialog = GlobalModal.confirm({
      ...options,
      okButtonProps: reactive({ ...options.okButtonProps, loading: isBusy, onClick }),
      // What has been sent can't be called back.
      cancelButtonProps: reactive({ ...options.cancelButtonProps, disabled: isBusy }),
      onCancel() {
        if (isAnswered) return
        onCancel?.()
        answer(false)
      },
    })
    signal?.addEventListener('abort', () => answer(false))
  })
}

export const confirmDelete = (content: ModalFuncProps['content']) =>
  confirm({ title: t('delete'), content, okButtonProps: { danger: true } })
