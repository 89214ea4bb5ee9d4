import { WINDOW_NAME } from '@common/windows'
import { once } from 'es-toolkit'
import type { ValueItem } from '@/api/console/atoms'
import { createDeferred } from '@/foundation/helpers/promises'
import { t } from '@/foundation/i18n/i18n'
import { eventBus_default } from '@/foundation/page/event-bus'
import { guardStandIn } from '@/foundation/page/stand-in'
import { windowManager } from '@/foundation/platform/platform'
import { baseUrl } from '@/foundation/transport/env'
import { globalLoading, message } from '@/ui'
import { usePickStore } from './pick-store'

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    /** The data-scraping window has saved an element: its id and its name. */
    'batch-done': [element: { data: string; value: string }]
    'batch-close': []
  }
}

const OVERLAY_SECONDS = 6000

interface DataPick {
  robotId: string
  /** The element to edit; without one, a new one is made. */
  id?: string
  /** What is saved fills no parameter. */
  noEmit?: boolean
  /** Called once the window exists. */
  onOpened?: () => void
}

function addressOf({ robotId, id, noEmit }: DataPick): string {
  const query = { robotId, ...(id && { elementId: id, isEdit: 'true' }), ...(noEmit && { noEmit: 'true' }) }
  return `${baseUrl}/batch.html?${new URLSearchParams(query)}`
}

/** Shows the data-scraping window in place of this one. Answers when it is done, with the element it saved. */
export async function openDataPickWindow(asked: DataPick): Promise<ValueItem | undefined> {
  const store = usePickStore()
  if (store.isDataPicking) return undefined
  store.isDataPicking = true

  const ended = createDeferred()
  let saved: ValueItem | undefined
  let isOver = false
  const keep = (element: { data: string; value: string }) => (saved = { type: 'element', ...element })
  const stopGuarding = guardStandIn()
  const end = once(() => {
    isOver = true
    eventBus_default.$off('batch-done', keep)
    eventBus_default.$off('batch-close', end)
    eventBus_default.$off('signingInAgain', end)
    stopGuarding()
    store.isDataPicking = false
    globalLoading.close()
    void windowManager.showWindow()
    ended.resolve()
  })
  eventBus_default.$on('batch-done', keep)
  eventBus_default.$on('batch-close', end)
  // The sign-in shows in this window.
  eventBus_default.$on('signingInAgain', end)

  try {
    await windowManager.createWindow(
      {
        url: addressOf(asked),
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
  if (!isOver) {
    globalLoading.open({ msg: t('pick.scraping'), timeout: OVERLAY_SECONDS })
    void windowManager.hideWindow()
    asked.onOpened?.()
  }
  await ended.promise
  return saved
}
