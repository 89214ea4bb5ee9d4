import { t } from '@/foundation/i18n/i18n'
import { GlobalModal } from '@/ui'
import { useEventListener, useTimeoutFn } from '@vueuse/core'

const CLIENT_ADDRESS = 'quorvix://'
const DOWNLOAD_OFFER_DELAY_MS = 2000
/**
 * The timer that offers the download should fire after two seconds. If more than this time in milliseconds
 * has passed, the browser has paused the page, because the client has opened. The download isn't offered
 * then.
 */
const LATE_TIMER_MS = 2100

/**
 * Returns a function that opens the desktop client. If the page still has the focus two seconds later, the
 * client is probably not installed. A dialog then offers the download of the client.
 */
export function useClientLauncher(getDownloadUrl: () => string | undefined): () => void {
  function offerDownload(openedAt: number): void {
    const address = getDownloadUrl()
    if (!address || Date.now() - openedAt >= LATE_TIMER_MS) return
    GlobalModal.warning({
      title: t('auth.install.title'),
      content: t('auth.install.question'),
      okText: t('auth.install.download'),
      closable: true,
      onOk: () => void window.open(address, '_blank', 'noopener'),
    })
  }

  const { start, stop } = useTimeoutFn(offerDownload, DOWNLOAD_OFFER_DELAY_MS, { immediate: false })
  useEventListener(window, 'blur', stop)

  return () => {
    start(Date.now())
    window.location.href = CLIENT_ADDRESS
  }
}
