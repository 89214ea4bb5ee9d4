import { onMounted, reactive } from 'vue'
import {
  clearTaskStatusInTray,
  isInSchedulingMode,
  handleTrayCommands,
  showTaskStatusInTray,
} from '@/app/scheduling-mode'
import { listenToEngine } from '@/foundation/platform/shell-events'
import { utilsManager } from '@/foundation/platform/platform'
import { storage } from '@/foundation/platform/storage'
import { http_default } from '@/foundation/transport/http'

/**
 * This key of the session storage is set when the engine has started. If the user returns to this page later,
 * the page doesn't wait for the engine again.
 */
const LAUNCH_MARK = 'launch'

/**
 * Makes Electron's main process start the engine. The returned object contains the progress, and whether the
 * engine is ready for requests.
 */
export function useEngineStart(): { percent: number; status: string; isReady: boolean; engineCount: number } {
  const start = reactive({
    percent: 0,
    status: '',
    isReady: storage.get(LAUNCH_MARK, 'sessionStorage') === '1',
    /**
     * Number of times that the engine has started. If this number changes, the engine was restarted and may
     * use another port.
     */
    engineCount: 0,
  })

  listenToEngine(({ type, msg }) => {
    if (type === 'sync') {
      start.percent = msg.step
      start.status = msg.msg || start.status
    } else if (type === 'sync_cancel') {
      storage.set('route_port', msg.route_port)
      http_default.init()
      clearTaskStatusInTray()
      storage.set(LAUNCH_MARK, '1', 'sessionStorage')
      start.engineCount++
      start.isReady = true
    } else if (type === 'terminal_status' && isInSchedulingMode()) {
      showTaskStatusInTray(msg.type)
    }
  })
  handleTrayCommands()
  onMounted(() => {
    utilsManager
      .invoke('main_window_onload')
      .catch((error) => console.error('main_window_onload 调用失败: ', error))
  })
  return start
}
