import type { RunEvent } from '@common/run-protocol'
import type { WindowMessages } from '@common/window-messages'
import { WINDOW_NAME } from '@common/windows'
import { getExecutorStatus, runExecutor, stopExecutor, type RunRequest } from '@/api/engine/executor'
import { quiet } from '@/api/request'
import { isInNormalMode } from '@/app/app-mode-store'
import { useUserSetting } from '@/app/settings/user-setting'
import { t } from '@/foundation/i18n/i18n'
import { eventBus_default, onPageEvent } from '@/foundation/page/event-bus'
import { ignoreReportedFailure } from '@/foundation/page/failures'
import { registerUnsavedWork } from '@/foundation/page/unsaved-work'
import { windowManager } from '@/foundation/platform/platform'
import { getCookie } from '@/foundation/transport/env'
import { RequestError } from '@/foundation/transport/request-error'
import { isRunningWithoutDebugger, message } from '@/ui'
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
/** The mode of the current run, or `free` if there is none. This is the type of `running`. */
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
   * True if the engine has started the run, for instance because of a trigger. This page then only shows the
   * questions of the robot to the user.
   */
  isStartedByEngine?: boolean
  /** The ids of the robot's questions that the user hasn't answered yet. */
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
 * The labels of the windows that the engine requests with the event `sub_window`. Windows that a robot
 * requests on the run socket have unique labels, and are closed together with the run.
 */
const ENGINE_WINDOWS = [WINDOW_NAME.LOGWIN, WINDOW_NAME.USERFORM, WINDOW_NAME.MULTICHAT]

/** How long to wait for more log lines after the engine has reported the end of a run, in milliseconds. */
const LATE_LOG_TIME_MS = 1000

/**
 * How long to wait for the last events of a run after the engine's status has shown that the run is over, in
 * milliseconds. On a busy computer, these events may arrive late.
 */
const LATE_EVENTS_TIME_MS = 5000

/**
 * After the engine has reported the end of a run, the engine's status may still be "running" for some
 * seconds. So the status is requested up to this many times, once per second.
 */
const MAX_STATUS_REQUESTS = 10

/** Resolves to whether the engine runs a robot, or to undefined if the status can't be read. */
const readIsBusy = async () => (await getExecutorStatus(quiet).catch(() => undefined))?.running

/**
 * Returns whether a run is over. If the engine's status can't be read (`isBusy` is undefined), the run counts
 * as over when it has sent its last event or its connection is lost.
 */
const isOver = ({ hasLastEvent, connection }: Run, isBusy: boolean | undefined) =>
  isBusy === false || (isBusy !== true && (hasLastEvent || connection?.isLost()))

/**
 * Returns whether the engine has refused a request. Any other failure, such as a network error, doesn't show
 * whether a robot is running.
 */
const isRefusal = (failure: unknown): failure is RequestError =>
  failure instanceof RequestError && failure.code !== ''

const showMainWindow = () => isInNormalMode() && showThisWindowMaximized()

/**
 * Returns whether the main window is minimised during a run, so that the robot can use the screen. This isn't
 * the case for debug runs, during which the user needs the main window, and for runs that the engine has
 * started.
 */
const needsScreen = ({ mode, isStartedByEngine }: Run) => mode !== 'debug' && !isStartedByEngine

const isLogged = ({ key, reply_event_id, data: { status, log_type, msg_str } }: RunEvent) =>
  !reply_event_id &&
  status !== 'end' &&
  !(log_type === 'code' && status === 'start') &&
  !(key === 'sub_window' && !msg_str)

/** Starts and stops runs, and processes the events that the engine sends about them. */
export const useRunningStore = defineStore('running', () => {
  const { addLog, flushLog, beginLog, ingestRunEvent, clearRowProgress } = useRunlogStore()

  const running = ref<RunStatus>('free')
  const status = ref<LastRunStatus>('')
  /** The node at which the last run of the editor has failed. */
  const failedAt = shallowRef<RunPosition>()

  /**
   * All runs in progress. There can be several, because the user can start a robot from a list while another
   * robot is running.
   */
  const runs = new Set<Run>()
  /**
   * The run that `running` and `status` describe: the run of the editor, or otherwise the last run that was
   * started from a list.
   */
  let shownRun: Run | undefined

  const isEditorRun = computed(() => running.value === 'run' || running.value === 'debug')
  // The row menus in `@/ui` can't import this store. So copy the state to a variable that the menus can read.
  // During a debug run, the menus stay enabled, because the run may pause at a breakpoint for a long time.
  watchEffect(() => (isRunningWithoutDebugger.value = running.value === 'run'))

  const unfinishedRuns = () => [...runs].filter((run) => run.connection && !run.hasLastEvent)

  // Stop a debug run before this page closes. The run may be paused at a breakpoint: the next page couldn't
  // continue the run, and no other robot could be started.
  const stopDebugRun = async () => running.value === 'debug' && stopCurrentRun()
  registerUnsavedWork({
    isDirty: () => false,
    saveOrAsk: async (way) => {
      if (way === 'page') await stopDebugRun()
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
   * Sets the status after a run has ended. A run that the user has stopped doesn't count as failed, even if
   * the engine reports a failure.
   */
  function setFinalStatus(run: Run, phase: LastRunStatus): void {
    status.value = run.isStopped && phase !== 'runSuccess' ? 'stopSuccess' : phase
  }

  function closeCreatedWindows(): void {
    for (const label of ENGINE_WINDOWS) windowManager.closeWindow(label)
    for (const run of runs) closeQuestionWindows(run)
  }

  /**
   * Removes a run that is over, and updates the state and the windows. Without the parameter `phase`, the
   * result of the run is unknown, and the user sees no message about it.
   */
  function finishRun(run: Run, phase: LastRunStatus = 'startSuccess'): void {
    if (!runs.delete(run)) return
    run.connection?.close()
    closeQuestionWindows(run)
    if (run === shownRun) {
      flushLog()
      setFinalStatus(run, phase)
      setFree()
    }
    if (needsScreen(run) && ![...runs].some(needsScreen)) showMainWindow()
    if (run.hasLastEvent) eventBus_default.$emit('record-execution-terminal', { projectId: run.projectId })
  }

  /**
   * Handles the engine's event `executor_end`. The event doesn't say which run has ended, and may arrive
   * late, when the next run is already in progress. Resolves to whether all runs are over.
   */
  async function finishEndedRuns(): Promise<boolean> {
    for (let requests = 0; requests < MAX_STATUS_REQUESTS; requests++) {
      // Only consider runs that the engine has accepted before the status request. The response says nothing
      // about later runs.
      const accepted = [...runs].filter(({ connection }) => connection)
      const isBusy = await readIsBusy()
      if (isBusy !== true) {
        const endedRuns = new Set(accepted.filter((run) => isOver(run, isBusy)))
        setTimeout(() => endedRuns.forEach((run) => finishRun(run)), LATE_EVENTS_TIME_MS)
        if ([...runs].every((run) => endedRuns.has(run))) return true
      }
      await delay(1000)
    }
    return false
  }

  /**
   * Called when a new engine has started, for instance after a crash. The new engine doesn't know the runs of
   * the old engine, so all unfinished runs count as failed.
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
    // If the robot is waiting for an answer of the user, keep the run: sending the answer opens the
    // connection again.
    if (run.isStartedByEngine) return run.openQuestionIds.size > 0 ? undefined : finishRun(run)
    markAsStarted(run)
    void message.warning(t('robotRun.lineLost'))
    showMainWindow()
    // The engine may have reported the end of the run while the connection was down. If not, the event
    // `executor_end` will report it later.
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
    const phase = data.status === 'task_end' ? 'runSuccess' : 'runFailed'
    setTimeout(() => finishRun(run, phase), LATE_LOG_TIME_MS)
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
   * Connects to a run that the engine has started, for instance because of a trigger. The robot can then ask
   * the user questions. The log of the run isn't shown.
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
   * Starts a run. Resolves to whether the engine has accepted it. If not, the HTTP client has already shown
   * an error message.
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
        // The user has stopped the run in the meantime. The engine may have received the request to stop
        // before the request to start, so send the request to stop again.
        stopExecutor({ project_id: run.projectId }, quiet).catch(ignoreReportedFailure)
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
      // The engine has probably refused the new run because the previous run is still in progress.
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

  /** Runs a robot that the user has started from a list of robots. */
  const startSlice = ({ robotId, robotName, exec_position, open_virtual_desk }: ListedRobot) =>
    start('silence', {
      project_id: robotId,
      project_name: robotName,
      exec_position: exec_position ?? 'PROJECT_LIST',
      recording_config: JSON.stringify(useUserSetting().userSetting.videoForm),
      open_virtual_desk: open_virtual_desk ?? false,
    })

  /**
   * Stops a robot. Resolves to whether the engine has stopped it. If not, the robot may still be running, and
   * its run stays in this store. If the robot isn't running on this computer, `onNothingToStop` is called
   * instead of showing an error message.
   */
  async function stop(projectId: string, onNothingToStop?: () => void): Promise<boolean> {
    const runsToStop = [...runs].filter((run) => run.projectId === projectId)
    const isShown = runsToStop.some((run) => run === shownRun)
    if (isShown) status.value = 'stopping'
    for (const run of runsToStop) run.isStopped = true
    try {
      await stopExecutor({ project_id: projectId }, quiet)
    } catch (failure) {
      // The engine also refuses to stop a run that is already over. This page may not know about the end of
      // the run yet, for instance if the robot's process was killed.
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
      stopExecutor({ project_id: run.projectId }, quiet).catch(ignoreReportedFailure)
    }
  })

  /**
   * Stops the run that `running` and `status` describe, even if the user has opened another robot in the
   * editor since.
   */
  const stopCurrentRun = async () => shownRun !== undefined && stop(shownRun.projectId)

  /**
   * Called when the user has stopped a run in its log window. The log window has already sent the request to
   * the engine.
   */
  function markRunAsStopped({ ws, title }: WindowMessages['logwin']['stop']): void {
    for (const run of runs) {
      // The log window may use another address than this page. So find the run by the title of the log
      // window, which is the name of the robot, or by the beginning of the address.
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
