import { isJSON } from 'es-toolkit'
import { Failure } from '../../base/failure'
import { getRequestLanguage, t } from '../../base/language'
import { Arguments, createInvalidRequestError } from '../../http/arguments'
import type { RunMode } from '../../state/rows/robot-record'
import { limitToWorkspace } from '../../state/state'
import type { LocalRequestGroup } from '../local-request-group'
import { createRunFinishedMessage } from './run-messages'
import { loadRobotToRun } from './load-robot-to-run'

function modeOf(args: Arguments): RunMode {
  const position = args.optionalText('exec_position')
  return position === 'EXECUTOR' || position === 'PROJECT_LIST' ? position : 'EDIT_PAGE'
}

/**
 * Returns the line of the flow at which a run begins or ends, starting with 1. Returns undefined if the
 * request contains no line, because the whole flow is run.
 */
function lineIn(args: Arguments, name: 'line' | 'end_line'): number | undefined {
  if (args.value(name) === undefined) return undefined
  return args.wholeNumber(name) || refuseEmpty(name)
}

function refuseEmpty(name: string): never {
  throw createInvalidRequestError(`The argument "${name}" is to be left out where it doesn't apply.`)
}

const isEnabled = (settings: string) =>
  new Arguments(isJSON(settings) && JSON.parse(settings)).isTrue('enable')

export const executorRequests: LocalRequestGroup = ({ post, socket }, { wholeState, session, executor }) => {
  const runOf = (args: Arguments) => (executor.run?.id === args.text('id') ? executor.run : undefined)

  post('/scheduler/executor/run', (args, request) => {
    if (args.isTrue('open_virtual_desk')) {
      throw new Failure(t('虚拟桌面需要真实引擎', 'A virtual desktop takes the real engine'))
    }
    for (const name of ['process_id', 'debug', 'is_custom_component', 'exec_position', 'recording_config']) {
      if (args.value(name) === '') refuseEmpty(name)
    }
    executor.refuseWhileBusy()
    executor.language = getRequestLanguage(request)
    const { workspaceId } = session()
    const state = limitToWorkspace(wholeState, () => workspaceId)
    const mode = modeOf(args)
    const run = executor.prepare({
      state,
      robot: loadRobotToRun(state, args.text('project_id'), mode),
      mode,
      language: executor.language,
      resourceId: args.optionalText('process_id'),
      firstLine: lineIn(args, 'line'),
      lastLine: lineIn(args, 'end_line'),
      isDebug: args.optionalText('debug') === 'y',
      wantsVideo: isEnabled(args.optionalText('recording_config')),
    })
    executor.start(() => executor.play(run))
    return { addr: executor.addressOf(run) }
  })
  socket('/scheduler/executor/run/:id', (page, args) => {
    const run = runOf(args)
    if (run) run.follow(page)
    else page.send(createRunFinishedMessage())
  })
  socket('/scheduler/executor/run/:id/log', (window, args) => {
    const run = runOf(args)
    if (run) run.followInLogWindow(window)
    else window.send(createRunFinishedMessage())
  })
  // Only respond after the run has ended, so that the client can start the next run immediately after the
  // response.
  post('/scheduler/executor/stop', (args) => {
    if (!executor.run?.isRunning || executor.run.order.robot.id !== args.text('project_id')) {
      throw new Failure(t('任务已结束', 'The run has already ended'))
    }
    executor.run.stop()
    return executor.done
  })
  post('/scheduler/executor/stop_list', () => executor.run?.stop())
  post('/scheduler/executor/status', () => ({ running: executor.isBusy }))

  post('/scheduler/terminal/start', (args) => {
    if (args.isTrue('start_watch')) {
      throw new Failure(t('桌面监控需要真实引擎', 'Desktop monitoring takes the real engine'))
    }
    executor.isSchedulingMode = true
  })
  // End the scheduling mode, in which the client only runs tasks of the remote server. This also stops the
  // running task, but the client has already warned the user.
  post('/scheduler/terminal/end', () => {
    executor.isSchedulingMode = false
    executor.run?.stop()
  })
}
