import { t } from '@/foundation/i18n/i18n'
import { GlobalModal } from '@/ui'
import { useEventListener, useTimeoutFn } from '@vueuse/core'

const CLIENT_ADDRESS = 'quorvix://'
const PATIENCE_MS = 2000
/** A timer that fires later than this was held up by the program that took over. */
const HELD_UP_MS = 2100

/** Opens the desktop client, and offers its download when nothing takes the focus from the page. */
export function useOpenApp(downloadUrl: () => string | undefined): () => void {
  function offerDownload(askedAt: number): void {
    const address = downloadUrl()
    if (!address || Date.now() - askedAt >= HELD_UP_MS) return
    GlobalModal.warning({
      title: t('auth.install.title'),
      content: t('auth.install.question'),
      okText: t('auth.install.download'),
      closable: true,
      onOk: () => void window.open(address, '_blank', 'noopener'),
    })
  }

  const { start, stop } = useTimeoutFn(offerDownload, PATIENCE_MS, { immediate: false })
  useEventListener(window, 'blur', stop)

  return () => {
    start(Date.now())
    window.location.href = CLIENT_ADDRESS
  }
}
