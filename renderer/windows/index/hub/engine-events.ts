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
import { isUserInOtherWindow } from '@/foundation/page/other-window'
import { unpromptedDialogProps } from '@/foundation/page/unprompted-dialog'
import { windowManager } from '@/foundation/platform/platform'
import { storage } from '@/foundation/platform/storage'
import { getApiBaseUrl } from '@/foundation/transport/env'
import { http_default } from '@/foundation/transport/http'
import { getLocalServerPort } from '@/foundation/transport/local-server-port'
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
 * Returns whether the editor for robots or for smart components is open. Both display the log of a run
 * themselves, so no log window is needed.
 */
const isEditorOpen = () => [EDITORPAGE, SMARTCOMPONENT].some((name) => name === getCurrentRoute().name)

/**
 * Returns the keyboard shortcut that stops a run, as a query parameter for the log window. The log window
 * displays this shortcut, but doesn't load the user's settings.
 */
function stopShortcut(): { stopRunText?: string } {
  const { stopRun } = getCurrentShortcuts(useUserSetting().userSetting.shortcutConfig)
  // If the user has removed the shortcut, `text` only contains a placeholder, which must not be displayed.
  return getKeyCombination(stopRun) ? { stopRunText: stopRun.text } : {}
}

type Query = Record<string, string>

/**
 * Creates a function for windows in which a running robot asks the user something. If this page isn't
 * connected to the run, the robot can't receive the user's answer. The function then returns `extraParams`,
 * which inform the window about this.
 */
const ifNoRunIsConnected = (extraParams: Query) => (params: Query) =>
  useRunningStore().assignQuestionToRun(JSON.parse(params.reply || '{}')) ? {} : extraParams

/** For each window, a function that returns the query parameters that the engine doesn't send. */
const extraParamsOf: Record<string, (params: Query) => Query> = {
  [WINDOW_NAME.LOGWIN]: stopShortcut,
  [WINDOW_NAME.USERFORM]: ifNoRunIsConnected({ unheard: '1' }),
  [WINDOW_NAME.MULTICHAT]: ifNoRunIsConnected({ is_save: '0' }),
}

/**
 * A window that opens although the user hasn't started a run is unexpected, so it must not take the keyboard
 * focus.
 */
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
 * Returns whether the user is selecting an element on the screen, or scraping data from a web page. Until
 * this is finished, the main window has to stay minimised or hidden.
 */
const isUserPicking = () => isPickerInUse() || isUserInOtherWindow()

/**
 * Whether the user has already seen the log of the last run in the editor. Then the event `log_report` must
 * not open the log again. The engine doesn't always send this event, so the value is reset after ten seconds.
 */
const isLastLogSeen = refAutoReset(false, 10_000)

export function rememberWhetherLogWasSeen(): void {
  const running = useRunningStore()
  watch(
    () => running.running,
    (mode, before) => mode === 'free' && (isLastLogSeen.value = before !== 'silence' && isEditorOpen()),
  )
}

const eventHandlers: { [Type in SchedulerEventType]?: (msg: SchedulerEvents[Type]) => void } = {
  async sync_cancel({ route_port }) {
    // The event `sync_cancel` usually means that the engine has restarted, but not always. If the port is the
    // same and a robot is running, it's still the same engine.
    const isBusy = () => isRobotRunning(quiet).catch(() => false)
    if (Number(route_port) === getLocalServerPort() && (await isBusy())) return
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
    // Above alerts, because the user has only some seconds to stop the task. An alert behind the dialog can be
    // closed afterwards. The mask of the dialog is 100 lower, so it doesn't darken the alerts.
    const zIndex = ABOVE_ALL + 50
    void countDownDialog.open({ taskId: task_id, taskName: task_name, seconds, zIndex })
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
    // Only the first alert darkens the page with a mask. The masks of several alerts would make the page
    // black.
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
