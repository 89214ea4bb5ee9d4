import { Modal, type ModalFuncProps, type ModalProps } from 'ant-design-vue'
import { h, mergeProps, reactive, type FunctionalComponent } from 'vue'
import { useBusy } from '../helpers/use-busy'
import { t } from '../i18n/i18n'
import { rethrowUnlessReported } from './failures'
import { dialogs } from './feedback'
import { rememberFocus } from './focus-return'

const dialogDefaults = { centered: true, keyboard: false }

const GlobalModalDialog: FunctionalComponent<ModalProps> = (_props, { attrs, slots }) =>
  h(Modal, mergeProps({ class: 'global-modal', ...dialogDefaults }, attrs), slots)
// `GlobalModalDialog` itself passes all attributes and event listeners on to the modal, so Vue must not do
// this a second time.
GlobalModalDialog.inheritAttrs = false

type Kind = 'confirm' | 'info' | 'success' | 'error' | 'warning'
const createOpener = (kind: Kind) => (options: ModalFuncProps) =>
  dialogs[kind]({ ...dialogDefaults, afterClose: rememberFocus(), ...options })

/**
 * The client's standard dialog. It is centred, and the Escape key doesn't close it. Use it as a Vue
 * component, or open a dialog with a function such as `GlobalModal.confirm()`.
 */
export const GlobalModal = Object.assign(GlobalModalDialog, {
  confirm: createOpener('confirm'),
  info: createOpener('info'),
  success: createOpener('success'),
  error: createOpener('error'),
  warning: createOpener('warning'),
  warn: createOpener('warning'),
  destroyAll: Modal.destroyAll,
})

interface Question extends ModalFuncProps {
  /** Aborting this signal closes the question, which then counts as declined. */
  signal?: AbortSignal
}

/**
 * Asks the user a question. Resolves to true if the user has agreed, and to false if not. If the user agrees,
 * `onOk` runs first. If `onOk` fails, the question stays open.
 */
export function confirm({ onOk, onCancel, signal, ...options }: Question): Promise<boolean> {
  return new Promise((resolve) => {
    let isAnswered = false
    function answer(hasAgreed: boolean): void {
      isAnswered = true
      dialog.destroy()
      resolve(hasAgreed)
    }
    async function agree(): Promise<void> {
      // After the user has answered, the question fades out. Ignore clicks during this time.
      if (isAnswered) return
      await onOk?.()
      answer(true)
    }
    // Don't pass `onOk` to Ant Design Vue, which would not catch a failure of `onOk`. Handle the click here
    // instead.
    const { isBusy, whileBusy } = useBusy()
    const onClick = () => void whileBusy(agree).catch(rethrowUnlessReported)
    const dialog = GlobalModal.confirm({
      ...options,
      okButtonProps: reactive({ ...options.okButtonProps, loading: isBusy, onClick }),
      // While `onOk` is running, the user can't decline any more, because a request that was already sent
      // can't be cancelled.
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

export const confirmDelete = (content: ModalFuncProps['content']): Promise<boolean> =>
  confirm({ title: t('delete'), content, okButtonProps: { danger: true } })
