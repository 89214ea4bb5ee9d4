import { randomUUID } from 'node:crypto'
import { EventEmitter, once } from 'node:events'
import { join } from 'node:path'
import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises'
import type { WebSocket } from 'ws'
import type { RunEventData } from '../../../../common/run-protocol'
import { Failure } from '../../base/failure'
import { type Bilingual, type Language, t } from '../../base/language'
import type { Arguments } from '../../http/arguments'
import { MAIN_PROCESS } from '../../state/rows/process'
import type { RobotRecord, RunMode } from '../../state/rows/robot-record'
import { getLogPath, getDataTablePath } from '../../state/run-files'
import type { SavedNode } from '../../state/saved-flow'
import type { State } from '../../state/state'
import type { SandboxBrowser } from '../picker/sandbox-browser'
import { installMissingPackages } from '../python/install-missing-packages'
import { ComponentRuns } from './component-runs'
import { Debugger, describeVariables } from './debugger'
import { createRunFinishedMessage, createRunMessage, listenForCommands } from './run-messages'
import type { ComponentCall, Host, Place } from './interpreter/host'
import { Interpreter, parseNodes } from './interpreter/interpreter'
import { StepFailure } from './interpreter/step-failure'
import type { Variables } from './interpreter/variables'
import { LogWindowConnection } from './log-window'
import { PageConnection } from './page-connection'
import { Python } from './python'
import type { RunnableRobot } from './load-robot-to-run'
import { RunLog } from './run-log'
import { closeRunRecord, openRunRecord } from './run-record'
import { RunTable } from './run-table'

/** After this time, a running robot has to pause for a moment, so that the engine can handle requests. */
const TURN_MS = 8
const LONGEST_LINE = 10_000
/**
 * If a run needs a page, for example to ask the user something, but no page is connected for this time, the
 * run is stopped. Pages stop trying to reconnect earlier than this.
 */
const ABANDONED_MS = 60_000
const NO_VIDEO = t(
  '沙箱不录制运行视频，需要真实引擎',
  'This run leaves no video: recording the screen takes the real engine',
)

export interface RunOrder {
  /**
   * The stored data of the workspace (a personal space or an organisation) to which the robot belongs. The
   * run keeps using this data, even if the user switches to another workspace.
   */
  state: State
  robot: RunnableRobot
  mode: RunMode
  language: Language
  /** Id of the flow or Python module to run. If this is missing, the main flow is run. */
  resourceId?: string
  firstLine?: number
  lastLine?: number
  isDebug?: boolean
  wantsVideo?: boolean
  /**
   * Id of the record of the scheduled task that has started this run. Missing for all other runs. No page is
   * connected to the run of a task until the robot asks the user something.
   */
  taskRecordId?: string
}

interface RunHooks {
  tableSaved: () => void
  /**
   * Asks the main window to connect to the run. `name` is the name of the window that the robot wants to
   * open, for example to ask the user something.
   */
  callPage: (name?: string) => void
}

type Result = Exclude<RobotRecord['result'], 'robotExecute'>

/** One run of a robot, from the creation of its run record to its last message. */
export class Run implements Host {
  readonly id: string
  readonly state: State
  readonly language: Language
  readonly table: RunTable
  readonly python: Python
  readonly elements: Host['elements']
  readonly smartComponents: Host['smartComponents']
  readonly secrets = new Set<string>()
  readonly page = new PageConnection()
  readonly log: RunLog
  /**
   * Path of an Excel file with the content of the data table at the end of the run. Empty if the data table
   * is empty.
   */
  dataTablePath = ''
  isRunning = true
  private readonly ending = new AbortController()
  readonly signal = this.ending.signal
  private readonly resourceId: string
  private readonly lineCount: number
  private readonly logWindow: LogWindowConnection
  private readonly debug?: Debugger
  private readonly answers = new EventEmitter()
  private readonly components = new ComponentRuns(this)
  private turnEnd = 0
  private isStopped = false

  constructor(
    readonly order: RunOrder,
    readonly browser: SandboxBrowser,
    private readonly hooks: RunHooks,
  ) {
    const { state, robot, language } = order
    const { processes, modules } = robot.snapshot
    const process = processes.find(({ id, name }) =>
      order.resourceId ? id === order.resourceId : name === MAIN_PROCESS,
    )
    const entry = process ?? modules.find(({ id }) => id === order.resourceId)
    if (!entry) throw new Failure(t('流程不存在', 'There is no such process'))
    this.resourceId = entry.id
    this.lineCount = process ? parseNodes(process).length : 0
    this.state = state
    this.language = language
    this.elements = robot.snapshot.elements
    this.smartComponents = robot.snapshot.smartComponents
    this.id = openRunRecord(state, robot, order.mode, order.taskRecordId)
    this.log = new RunLog(getLogPath(state.runFolder, this.id), language)
    this.logWindow = new LogWindowConnection(robot.name, this.lineCount)
    this.table = new RunTable(state, robot.id, hooks.tableSaved)
    this.python = new Python(modules, join(state.packageFolder, robot.id), this.signal)
    if (order.isDebug) this.debug = new Debugger()
  }

  async play(): Promise<Result> {
    const { name } = this.order.robot
    this.tell('task_start', 'info', t(`开始运行“${name}”`, `"${name}" has started`))
    if (this.debug) this.page.send(createRunMessage({ log_type: 'flow', status: 'debug_start' }))
    this.tell('init', 'info', t(`共 ${this.lineCount} 行`, `Lines: ${this.lineCount}`), {
      max_line: this.lineCount,
    })
    if (this.order.wantsVideo) this.tell('note', 'warning', NO_VIDEO)
    const watch = setInterval(() => this.stopIfAbandoned(), ABANDONED_MS / 4).unref()
    const result = await this.work()
    clearInterval(watch)
    this.ending.abort()
    try {
      await this.keepResults(result)
    } finally {
      this.tellEnd(result)
    }
    // The user may have stopped the run while its results were being stored. If a task has started the run,
    // the whole task has to stop, so don't report a success.
    return this.isStopped ? 'robotCancel' : result
  }

  stop(): void {
    this.isStopped = true
    this.ending.abort()
  }

  follow(socket: WebSocket): void {
    if (!this.page.connect(socket) && !this.isRunning) socket.send(createRunFinishedMessage())
    listenForCommands(socket, (command) => this.obey(command))
  }

  followInLogWindow(socket: WebSocket): void {
    this.logWindow.connect(socket)
    listenForCommands(socket, (command) => this.obey(command))
  }

  report(data: RunEventData): void {
    const line = { ...data, msg_str: this.shown(data.msg_str ?? '') }
    if (data.error_traceback) line.error_traceback = this.shown(data.error_traceback)
    this.page.send(createRunMessage(line))
    this.log.add(line)
    this.logWindow.show(line.msg_str, line.log_level)
  }

  async pauseIfNeeded(): Promise<void> {
    if (performance.now() > this.turnEnd) {
      await nextTurn()
      while (this.page.isPageTooSlow || this.page.isTooFast) {
        await sleep(TURN_MS, undefined, { signal: this.signal })
      }
      this.turnEnd = performance.now() + TURN_MS
    }
    this.signal.throwIfAborted()
  }

  async beforeLine(place: Place, node: SavedNode, variables: Variables): Promise<void> {
    await this.pauseIfNeeded()
    const start = { log_type: 'code', status: 'start', ...place }
    this.logWindow.show(
      place.atomic ?? '',
      'info',
      place.process_id === this.resourceId ? place.line : undefined,
    )
    if (!this.debug?.stopsAt(place, node)) return this.page.sendUnlessBusy(createRunMessage(start))
    this.table.save()
    const data = describeVariables(variables, (text) => this.shown(text))
    this.page.send(createRunMessage({ ...start, debug_data: { is_break: true, data } }))
    await this.debug.waitUntilContinued(this.signal)
  }

  async ask(window: RunEventData): Promise<unknown> {
    if (!this.page.isConnected && (this.order.taskRecordId || this.page.hasLeft)) {
      this.page.startWaiting()
      this.hooks.callPage(window.name)
    }
    const envelope = { key: 'sub_window', event_id: randomUUID(), uuid: this.id, send_uuid: randomUUID() }
    this.page.send(createRunMessage({ log_type: 'code', status: 'start', ...window }, envelope))
    const [answer] = await once(this.answers, `answer:${envelope.event_id}`, { signal: this.signal })
    return answer ?? ''
  }

  runComponent(call: ComponentCall, caller: Place): Promise<unknown> {
    return this.components.run(call, caller)
  }

  private async work(): Promise<Result> {
    const { robot, firstLine, lastLine } = this.order
    try {
      await installMissingPackages(
        this,
        join(this.state.packageFolder, robot.id),
        robot.snapshot.requirements,
      )
      await new Interpreter(robot.snapshot, this).run({
        resourceId: this.resourceId,
        values: robot.values,
        firstLine,
        lastLine,
      })
      return 'robotSuccess'
    } catch (error) {
      if (this.signal.aborted) return 'robotCancel'
      const { message, place, trace } = StepFailure.at({}, error, this.language)
      const text = place.atomic
        ? t(`“${place.atomic}”出错：${message}`, `"${place.atomic}" failed: ${message}`)[this.language]
        : message
      this.report({
        log_type: 'code',
        status: 'error',
        log_level: 'error',
        msg_str: text,
        error_traceback: [message, ...trace].join('\n'),
        ...place,
      })
      return 'robotFail'
    }
  }

  private async keepResults(result: Result): Promise<void> {
    try {
      this.table.save()
      if (!this.table.filledRows) return
      const file = getDataTablePath(this.state.runFolder, this.id)
      this.log.flush()
      await this.table.writeWorkbook(file)
      this.dataTablePath = file
    } catch (error) {
      this.tell(
        'note',
        'warning',
        t(`数据表格未能保存：${error}`, `The data table could not be kept: ${error}`),
      )
    } finally {
      closeRunRecord(this.state, this.id, result, this.dataTablePath)
    }
  }

  private tellEnd(result: Result): void {
    if (result === 'robotSuccess') this.tell('task_end', 'info', t('运行完成', 'The run has finished'))
    else if (result === 'robotFail') this.tell('task_error', 'error', t('运行失败', 'The run has failed'))
    else {
      this.tell('task_stop', 'warning', t('运行已停止', 'The run was stopped'))
      this.page.send(createRunFinishedMessage())
    }
    this.log.flush()
    this.logWindow.end()
    this.isRunning = false
  }

  private tell(status: string, level: RunEventData['log_level'], text: Bilingual, more?: RunEventData): void {
    this.report({ log_type: 'flow', status, log_level: level, msg_str: text[this.language], ...more })
  }

  private obey(command: Arguments): void {
    const key = command.optionalText('key')
    if (key === 'close') this.stop()
    else if (key === 'sub_window') {
      this.answers.emit(`answer:${command.optionalText('reply_event_id')}`, command.value('data'))
    } else if (this.debug?.obey(command)) {
      this.page.send(
        createRunMessage(
          { log_type: 'flow', status: 'end' },
          { reply_event_id: command.optionalText('event_id') },
        ),
      )
    }
  }

  /**
   * Stops the run if it waits for a page that was closed. Otherwise, the run would never end, and no other
   * run could start.
   */
  private stopIfAbandoned(): void {
    const needsPage = this.debug || this.answers.eventNames().length
    if (needsPage && this.page.absentMs > ABANDONED_MS) this.stop()
  }

  private shown(text: string): string {
    let masked = text
    for (const secret of this.secrets) if (secret) masked = masked.replaceAll(secret, '******')
    return masked.length > LONGEST_LINE ? `${masked.slice(0, LONGEST_LINE)}…` : masked
  }
}
