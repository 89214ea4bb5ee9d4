import type { RunEvent } from '@common/run-protocol'
import type { WindowMessages } from '@common/window-messages'
import { WINDOW_NAME } from '@common/windows'
import { getExecutorStatus, runExecutor, stopExecutor, type RunRequest } from '@/api/engine/executor'
import { quiet } from '@/api/request'
import { isAttended } from '@/app/app-mode-store'
import { useUserSetting } from '@/app/settings/user-setting'
import { t } from '@/foundation/i18n/i18n'
import { eventBus_default } from '@/foundation/page/event-bus'
import { ignoreTold } from '@/foundation/page/failures'
import { guardUnsaved } from '@/foundation/page/unsaved'
import { windowManager } from '@/foundation/platform/platform'
import { getCookie } from '@/foundation/transport/env'
import { RequestError } from '@/foundation/transport/request-error'
import { editorRunning, message } from '@/ui'
import { defineStore } from 'pinia'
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
  /** The engine has told of an end, or the line is lost, and nothing has been heard of this one since. */
  mayBeOver?: boolean
  /** The engine's news of its end has come, or is owed. */
  isEndCounted?: boolean
  isWindowAside?: boolean
  timer?: ReturnType<typeof setTimeout>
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

/** How long a busy machine may hold back frames that the engine's news of the end has overtaken. */
const OVERTAKEN_TIME = 10_000

const showMainWindow = () => isAttended() && comeBack()

/** An answer of the engine; any other failure says nothing about its runs. */
const isRefusal = (failure: unknown) => failure instanceof RequestError && failure.code !== ''

/** The news of an end can be that of another scheduled run, few of which are joined. This one tells its own. */
const tellsOwnEnd = ({ isUnasked, connection }: Run) => isUnasked && connection?.isUp()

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
  /** The engine's next news of an end, which names no run, is taken for this one's. */
  let latest: Run | undefined

  /** The runs that have ended here first, and until when the engine may still tell of that. */
  let owedNews: { run: Run; until: number }[] = []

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

  const { openAskedWindow, closeQuestionsOf, sendReplyMessage, untilAnswered } =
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
    for (const run of runs) if (!tellsOwnEnd(run)) closeQuestionsOf(run)
  }

  function expectNewsOf(run: Run): void {
    if (run.isEndCounted) return
    run.isEndCounted = true
    owedNews.push({ run, until: performance.now() + OVERTAKEN_TIME })
  }

  /** The news names no run. Answers the one whose it is taken for, if that has ended here already. */
  function settleOwedNews(): Run | undefined {
    owedNews = owedNews.filter(({ until }) => until > performance.now())
    return owedNews.shift()?.run
  }

  function end(run: Run, phase = status.value): void {
    if (!runs.delete(run)) return
    clearTimeout(run.timer)
    run.connection?.close()
    closeQuestionsOf(run)
    if (run.connection) expectNewsOf(run)
    if (run === shown) {
      flushLog()
      tellEnd(run, phase)
      setFree()
    }
    // Else the engine's news of the end has brought the window back.
    if (run === latest && run.isWindowAside) showMainWindow()
    if (run.hasLastEvent) eventBus_default.$emit('record-execution-terminal', { projectId: run.projectId })
  }

  /** Another engine has taken the place of one that broke down, and knows nothing of its runs. */
  function loseRuns(): void {
    closeCreatedWindows()
    const lost = unfinishedRuns()
    for (const run of lost) end(run, 'runFailed')
    owedNews = []
    if (lost.some(({ isStopped }) => !isStopped)) void message.error(t('robotRun.engineLost'))
  }

  /** The engine may be as well as ever, and the robot at work. */
  function loseLine(run: Run): void {
    if (run.isStopped) return end(run, 'stopSuccess')
    // An answer to its question connects once more.
    if (run.isUnasked) return run.questions.size > 0 ? undefined : end(run)
    run.mayBeOver = true
    if (run === shown && status.value === 'starting') status.value = 'startSuccess'
    void message.warning(t('robotRun.lineLost'))
    if (run.isWindowAside) showMainWindow()
  }

  function hear(run: Run, event: RunEvent): void {
    const { data, event_time } = event
    run.mayBeOver = false
    if (run === shown && run.mode !== 'silence') {
      if (isLogged(event)) addLog({ ...data, event_time })
      ingestRunEvent(data, run.projectId)
      if (data.log_level === 'error' && data.line_id) run.lastError = placeOf(event)
      if (running.value === 'debug') followDebugger(event)
    }
    openAskedWindow(run, event)
    if (!isLastEvent(event) || run.hasLastEvent) return
    run.hasLastEvent = true
    expectNewsOf(run)
    flushLog()
    if (run === shown && data.status === 'task_error' && !run.isStopped) failedAt.value = run.lastError
    clearTimeout(run.timer)
    const phase = data.status === 'task_end' ? 'runSuccess' : 'runFailed'
    run.timer = setTimeout(() => end(run, phase), LAST_WORDS_TIME)
  }

  function onOpen(run: Run): void {
    if (run === shown && status.value === 'starting') status.value = 'startSuccess'
    if (run !== latest || run.mode === 'debug' || run.isWindowAside) return
    run.isWindowAside = true
    stepAside()
  }

  function follow(run: Run, address: string): void {
    run.address = address
    run.connection = connectToRun(address, {
      onOpen: () => onOpen(run),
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
      running.value = mode
      status.value = 'starting'
    }
    try {
      const hide_log_window = !useUserSetting().openLogModalAfterRun
      const address = await runExecutor({ ...request, jwt: getCookie('jwt'), hide_log_window })
      if (!runs.has(run)) {
        // The user's stop may have reached the engine before this start did.
        stopExecutor({ project_id: run.projectId }, quiet).catch(ignoreTold)
        expectNewsOf(run)
        return false
      }
      follow(run, address)
      latest = run
      if (run.mayBeOver) endUnlessHeard(run)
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
      showMainWindow()
      return false
    }
    if (mode !== 'silence') {
      beginLog(projectId)
      clearRowProgress()
      debugging.debugDataVar.value = {}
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
      if (isRefusal(failure)) {
        // It may have told nothing of the end, as of a run that was killed.
        const isIdle = (await getExecutorStatus(quiet).catch(() => undefined))?.running === false
        for (const run of stopped) if (run.mayBeOver || isIdle) end(run)
      }
      if (isShown && status.value === 'stopping') status.value = 'startSuccess'
      const goingOn = stopped.filter((run) => runs.has(run) && !run.hasLastEvent)
      for (const run of goingOn) run.isStopped = false
      const mayGoOn = stopped.length > 0 ? goingOn.length > 0 : !isRefusal(failure)
      if (mayGoOn) void message.error(t('robotRun.stopFailed'))
      else onRefusal?.()
      return false
    }
    for (const run of stopped) end(run, 'stopSuccess')
    if (status.value === 'stopping') status.value = 'stopSuccess'
    return true
  }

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

  /** The engine has told that a run is over. That news may overtake the last frames, which are waited for. */
  function reset(): void {
    const isShownOver = !latest || latest === shown
    latest = undefined
    if (shown && !shown.connection) {
      // Of a run that is only starting it can't be known whether it is meant; its own frames will tell, if any come.
      shown.mayBeOver = true
    } else if (shown && isShownOver) {
      // Its socket may never open, and the editor would stay covered.
      tellEnd(shown, status.value === 'starting' ? 'startSuccess' : status.value)
      setFree()
    }
    for (const run of unfinishedRuns()) {
      if (!tellsOwnEnd(run) && (isShownOver || run !== shown)) endWhenQuiet(run)
    }
  }

  /** One that was over before its socket was known may never be heard there. */
  function endUnlessHeard(run: Run): void {
    run.timer = setTimeout(() => {
      if (run.mayBeOver && !run.connection?.isUp()) end(run, 'startSuccess')
    }, OVERTAKEN_TIME)
  }

  function endWhenQuiet(run: Run): void {
    run.mayBeOver = true
    run.isEndCounted = true
    clearTimeout(run.timer)
    run.timer = setTimeout(() => (run.mayBeOver ? end(run) : endWhenQuiet(run)), OVERTAKEN_TIME)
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
    settleOwedNews,
    reset,
    /** Whether the engine that runs a robot, or is about to, is still there. */
    isConnected: () => [...runs].some((run) => !run.hasLastEvent && (run.connection?.isUp() ?? true)),
    loseRuns,
    ...debugging,
    sendReplyMessage,
    closeCreatedWindows,
  }
})
