import type { SchedulerEvent, SchedulerEvents, SchedulerEventType } from '@common/engine-events'
import { WINDOW_NAME } from '@common/windows'
import { isRobotRunning } from '@/account/user-store'
import { setAuthBaseUrl } from '@/foundation/transport/auth-http'
import { quiet } from '@/api/request'
import { isInNormalMode } from '@/app/app-mode-store'
import { getKeyCombination, getCurrentShortcuts } from '@/app/hotkeys/shortcut-table'
import { EDITORPAGE, SMARTCOMPONENT } from '@/app/route-names'
import { clearTaskStatusInTray, showTaskStatusInTray } from '@/app/scheduling-mode'
import { useUserSetting } from '@/app/settings/user-setting'
import { showThisWindowMaximized, minimizeThisWindow } from '@/foundation/platform/window-moves'
import { isPickerInUse } from '@/automation/picking/picker-connection'
import { getPageUrl, UNPROMPTED_QUERY } from '@/automation/run/run-windows'
import { useRunningStore } from '@/automation/run/running-store'
import { showLogOfFinishedRun } from '@/automation/run/viewers/viewers'
import { t } from '@/foundation/i18n/i18n'
import { eventBus_default } from '@/foundation/page/event-bus'
import { getCurrentRoute } from '@/foundation/page/navigation'
import { isReplacedByOtherWindow } from '@/foundation/page/other-window'
import { unpromptedDialogProps } from '@/foundation/page/unprompted-dialog'
import { windowManager } from '@/foundation/platform/platform'
import { storage } from '@/foundation/platform/storage'
import { getApiBaseUrl } from '@/foundation/transport/env'
import { http_default } from '@/foundation/transport/http'
import { getServicePort } from '@/foundation/transport/service-port'
import { defineModal, globalLoading, GlobalModal, message } from '@/ui'
import type {} from '@/screens/editor/editor-frame'
import { refAutoReset } from '@vueuse/core'
import { watch } from 'vue'
import { informEngineOfSignIn } from '../inform-engine-of-sign-in'

const ABOVE_ALL = 99999

const countDownDialog = defineModal<{ taskId: string; taskName: string; seconds: number; zIndex: number }>(
  () => import('./CountDownDialog.vue'),
)

const shownAlerts = new Set<string>()

/**
 * Returns whether the editor for robots or smart components is open. Both display the log of a run
 * themselves.
 */
const isEditorOpen = () => [EDITORPAGE, SMARTCOMPONENT].some((name) => name === getCurrentRoute().name)

/**
 * Returns the shortcut that stops a run, as a query parameter for the log window. The log window doesn't load
 * the user's settings itself.
 */
function stopShortcut(): { stopRunText?: string } {
  const { stopRun } = getCurrentShortcuts(useUserSetting().userSetting.shortcutConfig)
  // If no shortcut is set, `text` contains the placeholder of the input field in the settings.
  return getKeyCombination(stopRun) ? { stopRunText: stopRun.text } : {}
}

type Query = Record<string, string>

/**
 * Returns a function that assigns the question in a new window to a connected run. If no run is connected,
 * nobody can receive the user's answer. The function then returns the given query parameters, which inform
 * the window about this.
 */
const ifNoRunIsConnected = (extraParams: Query) => (params: Query) =>
  useRunningStore().assignQuestionToRun(JSON.parse(params.reply || '{}')) ? {} : extraParams

/**
 * Functions that return additional query parameters for a window, by the name of the window. The engine
 * doesn't send these parameters.
 */
const extraParamsOf: Record<string, (params: Query) => Query> = {
  [WINDOW_NAME.LOGWIN]: stopShortcut,
  [WINDOW_NAME.USERFORM]: ifNoRunIsConnected({ unheard: '1' }),
  [WINDOW_NAME.MULTICHAT]: ifNoRunIsConnected({ is_save: '0' }),
}

/** If the user hasn't started a run, the new window opens unprompted and must not take the keyboard focus. */
const getFocusParams = () => (useRunningStore().running === 'free' ? UNPROMPTED_QUERY : {})

function openWindow({
  name = '',
  params = {},
  top,
  pos,
  width,
  height,
}: SchedulerEvents['sub_window']): void {
  void windowManager.createWindow({
    url: getPageUrl(name, { ...params, ...extraParamsOf[name]?.(params), ...getFocusParams() }),
    title: 'quorvix-window',
    label: name,
    alwaysOnTop: top === 'true',
    position: pos,
    width: Number(width) || undefined,
    height: Number(height) || undefined,
    resizable: false,
    decorations: false,
    fileDropEnabled: false,
    skipTaskbar: true,
  })
}

/** Called when a new engine has started, for instance after a crash. The new engine may use another port. */
function connectToNewEngine(port: number): void {
  storage.set('route_port', port)
  http_default.init()
  setAuthBaseUrl(getApiBaseUrl())
  useRunningStore().failUnfinishedRuns()
  clearTaskStatusInTray()
  void informEngineOfSignIn()
  eventBus_default.$emit('engineReplaced')
}

/**
 * Returns whether the user is picking an element or scraping data. This window must then stay minimised or
 * hidden.
 */
const isUserPicking = () => isPickerInUse() || isReplacedByOtherWindow()

/**
 * True if the editor has displayed the log of the last run. The event `log_report` then doesn't have to open
 * the log again, even if the user has left the editor before the event. The event may also be missing, so the
 * value is reset after ten seconds.
 */
const isLastLogSeen = refAutoReset(false, 10_000)

export function watchForSeenLogs(): void {
  const running = useRunningStore()
  watch(
    () => running.running,
    (mode, before) => mode === 'free' && (isLastLogSeen.value = before !== 'silence' && isEditorOpen()),
  )
}

const eventHandlers: { [Type in SchedulerEventType]?: (msg: SchedulerEvents[Type]) => void } = {
  async sync_cancel({ route_port }) {
    // The engine may report its port again without having restarted. If the port is the same and a robot is
    // running, the engine hasn't restarted.
    const isBusy = () => isRobotRunning(quiet).catch(() => false)
    if (Number(route_port) === getServicePort() && (await isBusy())) return
    connectToNewEngine(route_port)
  },
  tip(tip) {
    if (typeof tip === 'string') return void message.info(tip)
    if (tip.type !== 'error') return void message.info(tip.msg)
    void message.error(tip.msg)
    globalLoading.close(true)
  },
  crontab({ task_id, task_name, count_down }) {
    const seconds = Math.ceil(Number(count_down))
    if (!Number.isFinite(seconds) || seconds <= 0) return
    void countDownDialog.open({ taskId: task_id, taskName: task_name, seconds, zIndex: ABOVE_ALL })
  },
  async executor_end() {
    const running = useRunningStore()
    if (!(await running.finishEndedRuns())) return
    running.closeCreatedWindows()
    if (isInNormalMode() && !isUserPicking()) showThisWindowMaximized()
  },
  log_report({ log_path, data_table_path }) {
    const isSeen = isLastLogSeen.value || isEditorOpen()
    isLastLogSeen.value = false
    if (isSeen || !log_path || !useUserSetting().openLogModalAfterRun) return
    showLogOfFinishedRun(log_path, data_table_path)
  },
  edit_show_hide({ type }) {
    if (!isInNormalMode()) return
    if (type === 'hide') minimizeThisWindow()
    else showThisWindowMaximized()
  },
  alert({ type, msg }) {
    if (type !== 'normal' || shownAlerts.has(msg)) return
    // Only the first alert gets a mask. The masks of several alerts would add up and make the page black.
    const mask = shownAlerts.size === 0
    shownAlerts.add(msg)
    GlobalModal.warning({
      ...unpromptedDialogProps,
      mask,
      title: t('prompt'),
      content: msg,
      okText: t('common.gotIt'),
      zIndex: ABOVE_ALL,
      onOk: () => void shownAlerts.delete(msg),
    })
  },
  terminal_status: ({ type }) => showTaskStatusInTray(type),
  sub_window(request) {
    if (request.action === 'close') windowManager.closeWindow(WINDOW_NAME.LOGWIN)
    if (request.action !== 'open') return
    const { run_socket, project_id = '' } = request.params ?? {}
    if (run_socket) useRunningStore().connectToEngineRun(project_id, run_socket)
    else openWindow(request)
  },
}

function handleEvent<Type extends SchedulerEventType>(type: Type, msg: SchedulerEvents[Type]): void {
  if (Object.hasOwn(eventHandlers, type)) eventHandlers[type]?.(msg)
}

export function handleEngineEvent({ type, msg }: SchedulerEvent): void {
  const lacksMessage = (msg === undefined || msg === null) && type !== 'executor_end'
  if (!lacksMessage) handleEvent(type, msg)
}
