import { WINDOW_NAME } from '@common/windows'
import { once } from 'es-toolkit'
import type { ValueItem } from '@/api/console/atoms'
import { createDeferred } from '@/foundation/helpers/promises'
import { t } from '@/foundation/i18n/i18n'
import { eventBus_default } from '@/foundation/page/event-bus'
import { registerWorkInOtherWindow } from '@/foundation/page/other-window'
import { windowManager } from '@/foundation/platform/platform'
import { baseUrl } from '@/foundation/transport/env'
import { globalLoading, message } from '@/ui'
import { usePickStore } from './pick-store'

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    /**
     * Emitted when the user has saved an element in the data-scraping window. `data` is the id of the
     * element, and `value` is its name.
     */
    'batch-done': [element: { data: string; value: string }]
    'batch-close': []
  }
}

const OVERLAY_SECONDS = 6000

interface DataPickOptions {
  robotId: string
  /**
   * The id of the element that the user edits in the data-scraping window. If undefined, the user creates a
   * new element.
   */
  id?: string
  /**
   * True if the caller doesn't need the saved element. `openDataPickWindow` then always resolves to
   * undefined.
   */
  noEmit?: boolean
  /** Called when the data-scraping window has opened. */
  onOpened?: () => void
}

function addressOf({ robotId, id, noEmit }: DataPickOptions): string {
  const query = { robotId, ...(id && { elementId: id, isEdit: 'true' }), ...(noEmit && { noEmit: 'true' }) }
  return `${baseUrl}/batch.html?${new URLSearchParams(query)}`
}

/**
 * Opens the data-scraping window, in which the user selects a table or similar elements of a web page. The
 * current window is hidden until the data-scraping window closes. Resolves to the saved element, or to
 * undefined if the user has saved nothing.
 */
export async function openDataPickWindow(options: DataPickOptions): Promise<ValueItem | undefined> {
  const store = usePickStore()
  if (store.isDataPicking) return undefined
  store.isDataPicking = true

  const ended = createDeferred()
  let saved: ValueItem | undefined
  let hasEnded = false
  const rememberSaved = (element: { data: string; value: string }) =>
    (saved = { type: 'element', ...element })
  const stopGuarding = registerWorkInOtherWindow()
  const end = once(() => {
    hasEnded = true
    eventBus_default.$off('batch-done', rememberSaved)
    eventBus_default.$off('batch-close', end)
    eventBus_default.$off('signingInAgain', end)
    stopGuarding()
    store.isDataPicking = false
    globalLoading.close()
    void windowManager.showWindow()
    ended.resolve()
  })
  eventBus_default.$on('batch-done', rememberSaved)
  eventBus_default.$on('batch-close', end)
  // If the session expires, the sign-in page opens in the current window, which is hidden. So show this
  // window again.
  eventBus_default.$on('signingInAgain', end)

  try {
    await windowManager.createWindow(
      {
        url: addressOf(options),
        title: t('dataBatch.title'),
        label: WINDOW_NAME.BATCH,
        alwaysOnTop: false,
        position: 'right_top',
        width: 580,
        height: 480,
        resizable: false,
        decorations: false,
        fileDropEnabled: false,
        maximizable: false,
      },
      end,
    )
  } catch (error) {
    console.warn(error)
    void message.error(t('pick.windowFailed'))
    end()
  }
  if (!hasEnded) {
    globalLoading.open({ msg: t('pick.scraping'), timeout: OVERLAY_SECONDS })
    void windowManager.hideWindow()
    options.onOpened?.()
  }
  await ended.promise
  return saved
}
