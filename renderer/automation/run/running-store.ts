import type { RunEvent } from '@common/run-protocol'
import type { WindowMessages } from '@common/window-messages'
import { WINDOW_NAME } from '@common/windows'
import { getExecutorStatus, runExecutor, stopExecutor, type RunRequest } from '@/api/engine/executor'
import { quiet } from '@/api/request'
import { isInNormalMode } from '@/app/app-mode-store'
import { useUserSetting } from '@/app/settings/user-setting'
import { t } from '@/foundation/i18n/i18n'
import { eventBus_default, onPageEvent } from '@/foundation/page/event-bus'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { registerUnsavedWork } from '@/foundation/page/unsaved-work'
import { windowManager } from '@/foundation/platform/platform'
import { getCookie } from '@/foundation/transport/env'
import { RequestError } from '@/foundation/transport/request-error'
import { isEditorRunWithoutDebugger, message } from '@/ui'
import { defineStore } from 'pinia'
import { delay } from 'es-toolkit'
import { computed, ref, shallowRef, watchEffect } from 'vue'
import { showThisWindowMaximized, minimizeThisWindow } from '@/foundation/platform/window-moves'
import { createQuestionWindowManager } from './question-windows'
import { connectToRun, type RunConnection } from './run-connection'
import { createRunDebugger, getRunPosition, type RunPosition } from './run-debugger'
import { isLastEvent } from './run-socket'
import { useRunlogStore } from './runlog-store'

/**
 * How a run was started: `run` and `debug` in the editor, `silence` anywhere else, for instance in a list of
 * robots. This page doesn't show the log of a `silence` run.
 */
export type RunMode = 'run' | 'debug' | 'silence'
/**
 * The mode of the run that was started on this page, or `free` if there is none. Also `free` while the engine
 * runs a robot at a scheduled time.
 */
export type RunStatus = RunMode | 'free'
export type LastRunStatus =
  '' | 'starting' | 'startSuccess' | 'startFailed' | 'stopping' | 'stopSuccess' | 'runSuccess' | 'runFailed'

interface ListedRobot {
  robotId: string
  robotName: string
  exec_position?: 'PROJECT_LIST' | 'EXECUTOR'
  open_virtual_desk?: boolean
}

interface Run {
  mode: RunMode
  projectId: string
  name: string
  address?: string
  connection?: RunConnection
  /**
   * True if the engine has started the run, for instance at a scheduled time. This page then only shows the
   * questions that the robot asks the user.
   */
  isStartedByEngine?: boolean
  /** The ids of all questions that the robot has asked and the user hasn't answered yet. */
  openQuestionIds: Set<string>
  lastError?: RunPosition
  hasLastEvent?: boolean
  /** True if the user has requested to stop the run. */
  isStopped?: boolean
}

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    'record-execution-terminal': [run: { projectId: string }]
  }
}

/**
 * The labels of the windows that the engine opens with its event `sub_window`. If this page is connected to a
 * run, the windows with the questions of its robot have other labels.
 */
const ENGINE_WINDOWS = [WINDOW_NAME.LOGWIN, WINDOW_NAME.USERFORM, WINDOW_NAME.MULTICHAT]

/** How long to wait for more log lines after the engine has reported the end of a run. */
const LATE_LOG_TIME_MS = 1000

/**
 * How long to wait for the last events of a run after the engine has reported that no robot is running. On a
 * busy computer, these events may arrive late.
 */
const LATE_EVENTS_TIME_MS = 5000

/**
 * After a run has ended, the engine may report for some seconds that a robot is still running. So the client
 * asks again every second, up to this many times.
 */
const MAX_STATUS_REQUESTS = 10

/** Asks the engine whether a robot is running. Resolves to undefined if the request fails. */
const readIsBusy = async () => (await getExecutorStatus(quiet).catch(() => undefined))?.running

/**
 * Whether a run is over. `isBusy` is the engine's answer to the question whether a robot is running. Without
 * an answer, the run counts as over when its last event was received or its connection is lost.
 */
const isOver = ({ hasLastEvent, connection }: Run, isBusy: boolean | undefined) =>
  isBusy === false || (isBusy !== true && (hasLastEvent || connection?.isLost()))

/**
 * Whether the engine has refused a request. After any other failure, such as a network error, it is unknown
 * whether a robot is running.
 */
const isRefusal = (failure: unknown): failure is RequestError =>
  failure instanceof RequestError && failure.code !== ''

const showMainWindow = () => isInNormalMode() && showThisWindowMaximized()

/**
 * Whether the main window is minimised during the run, so that the robot can use the screen. The window stays
 * visible during a debug run, because the user needs it, and during a run that the engine has started.
 */
const needsScreen = ({ mode, isStartedByEngine }: Run) => mode !== 'debug' && !isStartedByEngine

const isLogged = ({ key, reply_event_id, data: { status, log_type, msg_str } }: RunEvent) =>
  !reply_event_id &&
  status !== 'end' &&
  !(log_type === 'code' && status === 'start') &&
  !(key === 'sub_window' && !msg_str)

/** Starts and stops robots, and handles the events that the engine sends during a run. */
export const useRunningStore = defineStore('running', () => {
  const { addLog, flushLog, beginLog, ingestRunEvent, clearRowProgress } = useRunlogStore()

  const running = ref<RunStatus>('free')
  const status = ref<LastRunStatus>('')
  /** The action at which the last run in the editor has failed. */
  const failedAt = shallowRef<RunPosition>()

  /**
   * All runs in progress. There can be several, because the user can start a robot from a list while another
   * robot is running.
   */
  const runs = new Set<Run>()
  /**
   * The run that the user sees on this page: the run of the editor or, if there is none, the last run that
   * was started from a list of robots.
   */
  let shownRun: Run | undefined

  const isEditorRun = computed(() => running.value === 'run' || running.value === 'debug')
  // While the editor runs a robot, the menus in the lists of robots are partly disabled. The UI components can't
  // import this store, so copy the state to a variable that they can read. Debug runs don't count, because
  // they may pause for a long time. Runs that were started from a list don't count either.
  watchEffect(() => (isEditorRunWithoutDebugger.value = running.value === 'run'))

  const unfinishedRuns = () => [...runs].filter((run) => run.connection && !run.hasLastEvent)

  // Called before this page closes. A debug run may be paused at a breakpoint: the next page couldn't
  // continue the run, and no other robot could be started.
  const stopDebugRun = async () => running.value === 'debug' && stopCurrentRun()
  registerUnsavedWork({
    isDirty: () => false,
    saveOrAsk: async (exit) => {
      if (exit === 'page') await stopDebugRun()
      return true
    },
    finishWithoutSession: () => (running.value === 'debug' ? waitForAnswers().then(stopDebugRun) : undefined),
  })

  const { openRequestedWindow, assignQuestionToRun, closeQuestionWindows, sendReplyMessage, waitForAnswers } =
    createQuestionWindowManager(unfinishedRuns)
  const {
    handleEvent: followDebugger,
    reset: leaveDebugger,
    ...debugging
  } = createRunDebugger(
    () => running.value === 'debug',
    () => shownRun?.connection,
  )

  function setFree(): void {
    running.value = 'free'
    leaveDebugger()
  }

  /**
   * Sets the status after a run has ended. If the user has stopped the run, it doesn't count as failed, even
   * if the engine reports a failure.
   */
  function setFinalStatus(run: Run, finalStatus: LastRunStatus): void {
    status.value = run.isStopped && finalStatus !== 'runSuccess' ? 'stopSuccess' : finalStatus
  }

  function closeCreatedWindows(): void {
    for (const label of ENGINE_WINDOWS) windowManager.closeWindow(label)
    for (const run of runs) closeQuestionWindows(run)
  }

  /**
   * Removes a run that is over, closes its windows, and shows the main window again. If the result of the run
   * is unknown, call this function without `finalStatus`. The user then sees no message about the result.
   */
  function finishRun(run: Run, finalStatus: LastRunStatus = 'startSuccess'): void {
    if (!runs.delete(run)) return
    run.connection?.close()
    closeQuestionWindows(run)
    if (run === shownRun) {
      flushLog()
      setFinalStatus(run, finalStatus)
      setFree()
    }
    if (needsScreen(run) && ![...runs].some(needsScreen)) showMainWindow()
    if (run.hasLastEvent) eventBus_default.$emit('record-execution-terminal', { projectId: run.projectId })
  }

  /**
   * Handles the event `executor_end`, with which the engine reports the end of a run. The event doesn't say
   * which run has ended, so the client asks the engine whether a robot is still running. Resolves to whether
   * all runs are over.
   */
  async function finishEndedRuns(): Promise<boolean> {
    for (let requests = 0; requests < MAX_STATUS_REQUESTS; requests++) {
      // Only consider runs that the engine has already accepted. The response to the following request says
      // nothing about later runs.
      const accepted = [...runs].filter(({ connection }) => connection)
      const isBusy = await readIsBusy()
      if (isBusy !== true) {
        // If the status is unknown, keep a run while the user is answering its question. The client connects to
        // the run again when it sends the answer.
        const mayEnd = ({ openQuestionIds }: Run) => isBusy === false || openQuestionIds.size === 0
        const endedRuns = new Set(accepted.filter((run) => isOver(run, isBusy) && mayEnd(run)))
        setTimeout(() => endedRuns.forEach((run) => finishRun(run)), LATE_EVENTS_TIME_MS)
        if ([...runs].every((run) => endedRuns.has(run))) return true
      }
      await delay(1000)
    }
    return false
  }

  /**
   * Called when the engine was started again, for instance after a crash. The new engine doesn't know the
   * earlier runs, so all unfinished runs count as failed.
   */
  function failUnfinishedRuns(): void {
    closeCreatedWindows()
    const lostRuns = unfinishedRuns()
    for (const run of lostRuns) finishRun(run, 'runFailed')
    if (lostRuns.some(({ isStopped }) => !isStopped)) void message.error(t('robotRun.engineLost'))
  }

  /**
   * Called when the connection to a run is lost and all attempts to reconnect have failed. The robot may
   * still be running.
   */
  async function handleLostConnection(run: Run): Promise<void> {
    if (run.isStopped) return finishRun(run, 'stopSuccess')
    // If the robot is waiting for an answer of the user, keep the run. The client connects again when it
    // sends the answer.
    if (run.isStartedByEngine) return run.openQuestionIds.size > 0 ? undefined : finishRun(run)
    markAsStarted(run)
    void message.warning(t('robotRun.lineLost'))
    showMainWindow()
    // Perhaps the run has ended while the connection was lost. If not, the engine will report its end later
    // with the event `executor_end`.
    if ((await readIsBusy()) === false) finishRun(run)
  }

  function markAsStarted(run: Run): void {
    if (run === shownRun && status.value === 'starting') status.value = 'startSuccess'
  }

  function handleEvent(run: Run, event: RunEvent): void {
    const { data, event_time } = event
    if (run === shownRun && run.mode !== 'silence') {
      if (isLogged(event)) addLog({ ...data, event_time })
      ingestRunEvent(data, run.projectId)
      if (data.log_level === 'error' && data.line_id) run.lastError = getRunPosition(event)
      if (running.value === 'debug') followDebugger(event)
    }
    openRequestedWindow(run, event)
    if (!isLastEvent(event) || run.hasLastEvent) return
    run.hasLastEvent = true
    flushLog()
    if (run === shownRun && data.status === 'task_error' && !run.isStopped) failedAt.value = run.lastError
    const finalStatus = data.status === 'task_end' ? 'runSuccess' : 'runFailed'
    setTimeout(() => finishRun(run, finalStatus), LATE_LOG_TIME_MS)
  }

  function connect(run: Run, address: string): void {
    run.address = address
    run.connection = connectToRun(address, {
      onOpen: () => markAsStarted(run),
      onEvent: (event) => handleEvent(run, event),
      onLost: () => handleLostConnection(run),
    })
  }

  /**
   * Connects to a run that the engine has started, for instance at a scheduled time, so that the robot can
   * ask the user questions. The log of this run isn't shown.
   */
  function connectToEngineRun(projectId: string, address: string): void {
    if ([...runs].some((run) => run.address === address)) return
    const run: Run = {
      mode: 'silence',
      projectId,
      name: '',
      isStartedByEngine: true,
      openQuestionIds: new Set(),
    }
    connect(run, address)
    runs.add(run)
  }

  /**
   * Starts a robot. Resolves to whether the engine has accepted the run. If not, the user has already seen an
   * error message, or has stopped the run before the engine has responded.
   */
  async function start(
    mode: RunMode,
    request: Omit<RunRequest, 'jwt' | 'hide_log_window'>,
  ): Promise<boolean> {
    const previousRun = running.value === 'free' ? undefined : shownRun
    const { project_id: projectId, project_name: name } = request
    const run: Run = { mode, projectId, name, openQuestionIds: new Set() }
    runs.add(run)
    if (!isEditorRun.value) {
      shownRun = run
      if (mode === 'debug') debugging.debugDataVar.value = {}
      running.value = mode
      status.value = 'starting'
    }
    try {
      const hide_log_window = !useUserSetting().openLogModalAfterRun
      const address = await runExecutor({ ...request, jwt: getCookie('jwt'), hide_log_window })
      if (!runs.has(run)) {
        // The user has stopped the run before the engine has responded. The engine may have received the
        // request to stop before the request to start, so send the request to stop again.
        stopExecutor({ project_id: run.projectId }, quiet).catch(rethrowUnlessReported)
        return false
      }
      connect(run, address)
      if (needsScreen(run)) minimizeThisWindow()
    } catch (failure) {
      finishRun(run, 'startFailed')
      if (run === shownRun && previousRun && runs.has(previousRun)) {
        shownRun = previousRun
        running.value = previousRun.mode
      }
      // The engine has probably refused to start the robot because the previous run is still in progress.
      if (previousRun && previousRun === shownRun && running.value !== 'free' && isRefusal(failure)) {
        void message.warning(t('robotRun.stillRunning', { name: previousRun.name }))
      }
      return false
    }
    if (mode !== 'silence') {
      beginLog(projectId)
      clearRowProgress()
      failedAt.value = undefined
    }
    return true
  }

  /** Starts a robot that the user has selected in a list of robots. */
  const startSlice = ({ robotId, robotName, exec_position, open_virtual_desk }: ListedRobot) =>
    start('silence', {
      project_id: robotId,
      project_name: robotName,
      exec_position: exec_position ?? 'PROJECT_LIST',
      recording_config: JSON.stringify(useUserSetting().userSetting.videoForm),
      open_virtual_desk: open_virtual_desk ?? false,
    })

  /**
   * Stops a robot. Resolves to whether the engine has stopped it. If the robot isn't running on this
   * computer, `onNothingToStop` is called instead of showing an error message.
   */
  async function stop(projectId: string, onNothingToStop?: () => void): Promise<boolean> {
    const runsToStop = [...runs].filter((run) => run.projectId === projectId)
    const isShown = runsToStop.some((run) => run === shownRun)
    if (isShown) status.value = 'stopping'
    for (const run of runsToStop) run.isStopped = true
    try {
      await stopExecutor({ project_id: projectId }, quiet)
    } catch (failure) {
      // The engine also refuses the request if the run is already over, for instance because the robot has
      // crashed. So check whether a robot is still running.
      if (isRefusal(failure)) {
        const isBusy = await readIsBusy()
        for (const run of runsToStop) if (isOver(run, isBusy)) finishRun(run)
      }
      if (isShown && status.value === 'stopping') status.value = 'startSuccess'
      const remainingRuns = runsToStop.filter((run) => runs.has(run) && !run.hasLastEvent)
      for (const run of remainingRuns) run.isStopped = false
      const mayStillRun = runsToStop.length > 0 ? remainingRuns.length > 0 : !isRefusal(failure)
      if (mayStillRun) void message.error((isRefusal(failure) && failure.message) || t('robotRun.stopFailed'))
      else onNothingToStop?.()
      return false
    }
    for (const run of runsToStop) finishRun(run, 'stopSuccess')
    if (status.value === 'stopping') status.value = 'stopSuccess'
    return true
  }

  onPageEvent('stopRuns', () => {
    for (const run of runs) {
      run.isStopped = true
      stopExecutor({ project_id: run.projectId }, quiet).catch(rethrowUnlessReported)
    }
  })

  /** Stops the run that the user sees on this page, even if the editor now shows another robot. */
  const stopCurrentRun = async () => shownRun !== undefined && stop(shownRun.projectId)

  /**
   * Called when the user has stopped a run in the separate log window, which has already sent the request to
   * the engine.
   */
  function markRunAsStopped({ ws, title }: WindowMessages['logwin']['stop']): void {
    for (const run of runs) {
      // The log window may use another address for the run than this page. So also compare the title of the
      // log window with the name of the robot.
      const isStoppedRun = run.name === title || (run.address && ws.startsWith(run.address))
      if (isStoppedRun) run.isStopped = true
    }
  }

  return {
    running,
    isEditorRun,
    status,
    failedAt,
    start,
    startSlice,
    connectToEngineRun,
    stop,
    stopCurrentRun,
    markRunAsStopped,
    finishEndedRuns,
    failUnfinishedRuns,
    ...debugging,
    assignQuestionToRun,
    sendReplyMessage,
    closeCreatedWindows,
  }
})
