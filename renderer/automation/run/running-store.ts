import type { RunEvent } from '@common/run-protocol'
import type { WindowMessages } from '@common/window-messages'
import { WINDOW_NAME } from '@common/windows'
import { getExecutorStatus, runExecutor, stopExecutor, type RunRequest } from '@/api/engine/executor'
import { quiet } from '@/api/request'
import { isAttended } from '@/app/app-mode-store'
import { useUserSetting } from '@/app/settings/user-setting'
import { t } from '@/foundation/i18n/i18n'
import { eventBus_default, onPageEvent } from '@/foundation/page/event-bus'
import { ignoreTold } from '@/foundation/page/failures'
import { guardUnsaved } from '@/foundation/page/unsaved'
import { windowManager } from '@/foundation/platform/platform'
import { getCookie } from '@/foundation/transport/env'
import { RequestError } from '@/foundation/transport/request-error'
import { editorRunning, message } from '@/ui'
import { defineStore } from 'pinia'
import { delay } from 'es-toolkit'
import { computed, ref, shallowRef, watchEffect } from 'vue'
import { comeBack, stepAside } from '@/foundation/platform/window-moves'
import { createQuestionWindows } from './question-windows'
import { connectToRun, type RunConnection } from './run-connection'
import { createRunDebugger, placeOf, type RunPlace } from './run-debugger'
import { isLastEvent } from './run-socket'
import { useRunlogStore } from './runlog-store'

/** `run` and `debug` come from the editor, `silence` from a list: nothing of it is logged here. */
export type RunMode = 'run' | 'debug' | 'silence'
export type RunStatus = RunMode | 'free'
export type RunPhase =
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
  /** The engine has started it by itself. This page only puts its questions to the user. */
  isUnasked?: boolean
  /** Its forms and chats that have not been answered. */
  questions: Set<string>
  lastError?: RunPlace
  hasLastEvent?: boolean
  /** The user has asked for its end. */
  isStopped?: boolean
}

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    'record-execution-terminal': [run: { projectId: string }]
  }
}

/** Those that the engine has opened by itself, under the name of their kind. */
const ENGINE_WINDOWS = [WINDOW_NAME.LOGWIN, WINDOW_NAME.USERFORM, WINDOW_NAME.MULTICHAT]

/** The engine may send some more lines after it has told of a run's end. */
const LAST_WORDS_TIME = 1000

/** How long a busy machine may hold back a run's last frames after its end. */
const OVERTAKEN_TIME = 5000

/** After the engine has reported the end of a run, its status may still be "running" for some seconds. */
const MAX_STATUS_REQUESTS = 10

/** Resolves to whether the engine runs a robot, or to undefined if the status can't be read. */
const readIsBusy = async () => (await getExecutorStatus(quiet).catch(() => undefined))?.running

/** If the engine's status can't be read, a run goes on as long as its connection can still report the end. */
const isOver = ({ hasLastEvent, connection }: Run, isBusy: boolean | undefined) =>
  isBusy === false || (isBusy !== true && (hasLastEvent || connection?.isLost()))

/** An answer of the engine; any other failure says nothing about its runs. */
const isRefusal = (failure: unknown): failure is RequestError =>
  failure instanceof RequestError && failure.code !== ''

const showMainWindow = () => isAttended() && comeBack()

/** Beside a debug run its user goes on working, and the engine's own runs leave the main window alone. */
const needsScreen = ({ mode, isUnasked }: Run) => mode !== 'debug' && !isUnasked

const isLogged = ({ key, reply_event_id, data: { status, log_type, msg_str } }: RunEvent) =>
  !reply_event_id &&
  status !== 'end' &&
  !(log_type === 'code' && status === 'start') &&
  !(key === 'sub_window' && !msg_str)

/** Starts robots, follows them over their sockets, and stops them. */
export const useRunningStore = defineStore('running', () => {
  const { addLog, flushLog, beginLog, ingestRunEvent, clearRowProgress } = useRunlogStore()

  const running = ref<RunStatus>('free')
  const status = ref<RunPhase>('')
  /** Where the editor's last run has failed. */
  const failedAt = shallowRef<RunPlace>()

  /** A list may start a robot while another runs: all are followed. */
  const runs = new Set<Run>()
  /** The state tells of the editor's run, which may stand at a breakpoint, or else of the latest. */
  let shown: Run | undefined

  const isEditorRun = computed(() => running.value === 'run' || running.value === 'debug')
  // The kit's row menus can't look into this store. They stay on beside a debug run, which may stand still for long.
  watchEffect(() => (editorRunning.value = running.value === 'run'))

  const unfinishedRuns = () => [...runs].filter((run) => run.connection && !run.hasLastEvent)

  // It may stand still for ever, and from the next page nobody could lead it on, or start another robot.
  const stopDebugRun = async () => running.value === 'debug' && stopShown()
  guardUnsaved({
    isDirty: () => false,
    settle: async (way) => {
      if (way === 'page') await stopDebugRun()
      return true
    },
    finish: () => (running.value === 'debug' ? untilAnswered().then(stopDebugRun) : undefined),
  })

  const { openAskedWindow, adoptQuestion, closeQuestionsOf, sendReplyMessage, untilAnswered } =
    createQuestionWindows(unfinishedRuns)
  const {
    follow: followDebugger,
    leave: leaveDebugger,
    ...debugging
  } = createRunDebugger(
    () => running.value === 'debug',
    () => shown?.connection,
  )

  function setFree(): void {
    running.value = 'free'
    leaveDebugger()
  }

  /** One that its user has stopped has not failed, however its end is heard. */
  function tellEnd(run: Run, phase: RunPhase): void {
    status.value = run.isStopped && phase !== 'runSuccess' ? 'stopSuccess' : phase
  }

  function closeCreatedWindows(): void {
    for (const label of ENGINE_WINDOWS) windowManager.closeWindow(label)
    for (const run of runs) closeQuestionsOf(run)
  }

  /** Where nothing has told how it has ended, it is merely over. */
  function end(run: Run, phase: RunPhase = 'startSuccess'): void {
    if (!runs.delete(run)) return
    run.connection?.close()
    closeQuestionsOf(run)
    if (run === shown) {
      flushLog()
      tellEnd(run, phase)
      setFree()
    }
    if (needsScreen(run) && ![...runs].some(needsScreen)) showMainWindow()
    if (run.hasLastEvent) eventBus_default.$emit('record-execution-terminal', { projectId: run.projectId })
  }

  /**
   * Handles the engine's event `executor_end`. The event doesn't say which run has ended, and may be late, when the next
   * run is already in progress. Resolves to whether all runs are over.
   */
  async function checkEnd(): Promise<boolean> {
    for (let requests = 0; requests < MAX_STATUS_REQUESTS; requests++) {
      // The status says nothing about a run that the engine accepts after this request.
      const accepted = [...runs].filter(({ connection }) => connection)
      const isBusy = await readIsBusy()
      if (isBusy !== true) {
        const over = new Set(accepted.filter((run) => isOver(run, isBusy)))
        setTimeout(() => over.forEach((run) => end(run)), OVERTAKEN_TIME)
        if ([...runs].every((run) => over.has(run))) return true
      }
      await delay(1000)
    }
    return false
  }

  /** Another engine has taken the place of one that broke down, and knows nothing of its runs. */
  function loseRuns(): void {
    closeCreatedWindows()
    const lost = unfinishedRuns()
    for (const run of lost) end(run, 'runFailed')
    if (lost.some(({ isStopped }) => !isStopped)) void message.error(t('robotRun.engineLost'))
  }

  /** The engine may be as well as ever, and the robot at work. */
  async function loseLine(run: Run): Promise<void> {
    if (run.isStopped) return end(run, 'stopSuccess')
    // An answer to its question connects once more.
    if (run.isUnasked) return run.questions.size > 0 ? undefined : end(run)
    noteStart(run)
    void message.warning(t('robotRun.lineLost'))
    showMainWindow()
    // The engine may have reported the end while the connection was down. Otherwise `executor_end` is still to come.
    if ((await readIsBusy()) === false) end(run)
  }

  function noteStart(run: Run): void {
    if (run === shown && status.value === 'starting') status.value = 'startSuccess'
  }

  function hear(run: Run, event: RunEvent): void {
    const { data, event_time } = event
    if (run === shown && run.mode !== 'silence') {
      if (isLogged(event)) addLog({ ...data, event_time })
      ingestRunEvent(data, run.projectId)
      if (data.log_level === 'error' && data.line_id) run.lastError = placeOf(event)
      if (running.value === 'debug') followDebugger(event)
    }
    openAskedWindow(run, event)
    if (!isLastEvent(event) || run.hasLastEvent) return
    run.hasLastEvent = true
    flushLog()
    if (run === shown && data.status === 'task_error' && !run.isStopped) failedAt.value = run.lastError
    const phase = data.status === 'task_end' ? 'runSuccess' : 'runFailed'
    setTimeout(() => end(run, phase), LAST_WORDS_TIME)
  }

  function follow(run: Run, address: string): void {
    run.address = address
    run.connection = connectToRun(address, {
      onOpen: () => noteStart(run),
      onEvent: (event) => hear(run, event),
      onLost: () => loseLine(run),
    })
  }

  /** Follows a run that the engine has started by itself, only to put its questions to the user. */
  function joinRun(projectId: string, address: string): void {
    if ([...runs].some((run) => run.address === address)) return
    const run: Run = { mode: 'silence', projectId, name: '', isUnasked: true, questions: new Set() }
    follow(run, address)
    runs.add(run)
  }

  /** Answers whether the engine has taken the robot; why not, the HTTP client has told. */
  async function start(
    mode: RunMode,
    request: Omit<RunRequest, 'jwt' | 'hide_log_window'>,
  ): Promise<boolean> {
    const before = running.value === 'free' ? undefined : shown
    const { project_id: projectId, project_name: name } = request
    const run: Run = { mode, projectId, name, questions: new Set() }
    runs.add(run)
    if (!isEditorRun.value) {
      shown = run
      if (mode === 'debug') debugging.debugDataVar.value = {}
      running.value = mode
      status.value = 'starting'
    }
    try {
      const hide_log_window = !useUserSetting().openLogModalAfterRun
      const address = await runExecutor({ ...request, jwt: getCookie('jwt'), hide_log_window })
      if (!runs.has(run)) {
        // The user's stop may have reached the engine before this start did.
        stopExecutor({ project_id: run.projectId }, quiet).catch(ignoreTold)
        return false
      }
      follow(run, address)
      if (needsScreen(run)) stepAside()
    } catch (failure) {
      end(run, 'startFailed')
      if (run === shown && before && runs.has(before)) {
        shown = before
        running.value = before.mode
      }
      // The engine may be busy with it.
      if (before && before === shown && running.value !== 'free' && isRefusal(failure)) {
        void message.warning(t('robotRun.stillRunning', { name: before.name }))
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

  /** Runs a whole robot, from one of the lists. */
  const startSlice = ({ robotId, robotName, exec_position, open_virtual_desk }: ListedRobot) =>
    start('silence', {
      project_id: robotId,
      project_name: robotName,
      exec_position: exec_position ?? 'PROJECT_LIST',
      recording_config: JSON.stringify(useUserSetting().userSetting.videoForm),
      open_virtual_desk: open_virtual_desk ?? false,
    })

  /** Answers whether the engine has stopped the robot. If not, it may run on, and is followed as before. */
  async function stop(projectId: string, onRefusal?: () => void): Promise<boolean> {
    const stopped = [...runs].filter((run) => run.projectId === projectId)
    const isShown = stopped.some((run) => run === shown)
    if (isShown) status.value = 'stopping'
    for (const run of stopped) run.isStopped = true
    try {
      await stopExecutor({ project_id: projectId }, quiet)
    } catch (failure) {
      // The engine also refuses if the run is already over. It may not have reported that end, for example of a killed run.
      if (isRefusal(failure)) {
        const isBusy = await readIsBusy()
        for (const run of stopped) if (isOver(run, isBusy)) end(run)
      }
      if (isShown && status.value === 'stopping') status.value = 'startSuccess'
      const goingOn = stopped.filter((run) => runs.has(run) && !run.hasLastEvent)
      for (const run of goingOn) run.isStopped = false
      const mayGoOn = stopped.length > 0 ? goingOn.length > 0 : !isRefusal(failure)
      if (mayGoOn) void message.error((isRefusal(failure) && failure.message) || t('robotRun.stopFailed'))
      else onRefusal?.()
      return false
    }
    for (const run of stopped) end(run, 'stopSuccess')
    if (status.value === 'stopping') status.value = 'stopSuccess'
    return true
  }

  onPageEvent('stopRuns', () => {
    for (const run of runs) {
      run.isStopped = true
      stopExecutor({ project_id: run.projectId }, quiet).catch(ignoreTold)
    }
  })

  /** Stops the run that the state tells of, whichever robot is open by now. */
  const stopShown = async () => shown !== undefined && stop(shown.projectId)

  /** The user has stopped a run in its log window, which tells the engine itself. */
  function noteStop({ ws, title }: WindowMessages['logwin']['stop']): void {
    for (const run of runs) {
      // The log may have a socket of its own, below the run's or elsewhere; its window bears the robot's name.
      const isMeant = run.name === title || (run.address && ws.startsWith(run.address))
      if (isMeant) run.isStopped = true
    }
  }

  return {
    running,
    isEditorRun,
    status,
    failedAt,
    start,
    startSlice,
    joinRun,
    stop,
    stopShown,
    noteStop,
    checkEnd,
    loseRuns,
    ...debugging,
    adoptQuestion,
    sendReplyMessage,
    closeCreatedWindows,
  }
})
