import { Failure } from '../../base/failure'
import type { LocalFamily } from '../family'
import { flowOf } from './flow'
import { exitFrame, Run } from './run'

export const executorRequests: LocalFamily = ({ post, socket }, { state, executor }) => {
  post('/scheduler/executor/run', (args, request) => {
    const robotId = state.robots.get(args.text('project_id')).id
    const flow = flowOf(state, robotId, args.optional('process_id'))
    const firstLine = Number(args.optional('line')) || undefined
    const lastLine = Number(args.optional('end_line')) || undefined
    const run = new Run(robotId, flow, firstLine, lastLine)
    executor.start(() => executor.play(run))
    return { addr: `ws://127.0.0.1:${request.socket.localPort}/scheduler/executor/run/${run.id}` }
  })
  socket('/scheduler/executor/run/:id', (follower, args) => {
    if (executor.run?.id === args.text('id')) executor.run.follow(follower)
    else follower.send(exitFrame())
  })
  post('/scheduler/executor/stop', (args) => {
    if (!executor.run?.isRunning || executor.run.robotId !== args.text('project_id')) {
      throw new Failure({ 'zh-CN': '任务已结束', 'en-US': 'The run has already ended' })
    }
    executor.run.stop()
  })
  post('/scheduler/executor/stop_list', () => executor.run?.stop())
  post('/scheduler/executor/status', () => ({ running: executor.isBusy }))

  post('/scheduler/terminal/start', () => {
    executor.isTerminal = true
  })
  post('/scheduler/terminal/end', () => {
    executor.isTerminal = false
  })
}
