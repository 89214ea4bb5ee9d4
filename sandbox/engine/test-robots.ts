import { WebSocket } from 'ws'
import type { RunEvent } from '../../common/run-protocol'
import type { clientOf } from './client-of'
import type { SavedNode } from './state/saved-flow'

type Client = Pick<ReturnType<typeof clientOf>, 'get' | 'post'>

/**
 * Creates a robot by sending the same requests as the editor. `nodes` are the actions of its main flow.
 * Create them with the functions in `samples/flow-builder.ts`.
 */
export async function storeRobot(service: Client, name: string, nodes: SavedNode[] = []) {
  const { robotId } = await service.post<{ robotId: string }>('/api/robot/robot-design/create', { name })
  return fillRobot(service, robotId, nodes)
}

/**
 * Creates a reusable component, just as `storeRobot` creates a robot. Other robots can only use it after
 * `publish` was called.
 */
export async function storeComponent(service: Client, name: string, nodes: SavedNode[] = []) {
  const { robotId } = await service.get<{ robotId: string }>('/api/robot/component/create', {
    componentName: name,
  })
  const component = { componentId: robotId }
  return {
    ...(await fillRobot(service, robotId, nodes)),
    async publish(details: object = {}) {
      const nextVersion = await service.get<number>('/api/robot/component-version/next-version', component)
      await service.post('/api/robot/component-version/create', {
        ...component,
        name,
        nextVersion,
        ...details,
      })
    },
  }
}

async function fillRobot(service: Client, robotId: string, nodes: SavedNode[]) {
  const [main] = await service.post<{ resourceId: string }[]>('/api/robot/module/processModuleList', {
    robotId,
  })
  const processId = main!.resourceId
  const save = (flow: SavedNode[], id = processId) =>
    service.post('/api/robot/process/save', { robotId, processId: id, processJson: JSON.stringify(flow) })
  await save(nodes)
  return {
    robotId,
    /** Id of the main flow. */
    processId,
    save,
    /** Adds a sub-flow, and resolves to its id. */
    async addProcess(processName: string, flow: SavedNode[]) {
      const added = await service.post<{ processId: string }>('/api/robot/process/create', {
        robotId,
        processName,
      })
      await save(flow, added.processId)
      return added.processId
    },
    async addModule(moduleName: string, moduleContent: string) {
      const { moduleId } = await service.post<{ moduleId: string }>('/api/robot/module/create', {
        robotId,
        moduleName,
      })
      await service.post('/api/robot/module/save', { robotId, moduleId, moduleContent })
      return moduleId
    },
    /**
     * Adds an input parameter to the main flow. `details` can contain further properties, or replace those
     * below.
     */
    addParameter: (varName: string, details: object = {}) =>
      service.post<string>('/api/robot/param/add', {
        robotId,
        processId,
        varName,
        varDirection: 0,
        ...details,
      }),
    addGlobal: (varName: string, varType: string, varValue: string) =>
      service.post('/api/robot/global/create', { robotId, varName, varType, varValue }),
  }
}

const isEnd = ({ channel, data }: RunEvent) =>
  channel === 'exit' || /^task_(end|error)$/.test(data.status ?? '')

/**
 * Connects to the WebSocket on which the engine reports a run, and collects the messages. Closes the
 * connection when the run has ended.
 */
export function followRun(address: string) {
  const socket = new WebSocket(address)
  const frames: RunEvent[] = []
  let nextIndex = 0
  let notifyArrival = () => {}
  socket.on('message', (text) => {
    const frame: RunEvent = JSON.parse(String(text))
    frames.push(frame)
    if (isEnd(frame)) socket.close()
    notifyArrival()
  })
  /**
   * Waits for the next message of the run that `matches` accepts, and returns this message. Skips all
   * messages before it.
   */
  async function next(matches: (frame: RunEvent) => unknown): Promise<RunEvent> {
    for (;;) {
      const frame = frames[nextIndex]
      if (!frame) await new Promise<void>((resolve) => (notifyArrival = resolve))
      else if (++nextIndex && matches(frame)) return frame
      else if (isEnd(frame)) throw new Error(`The run is over: ${JSON.stringify(frames.slice(-2))}`)
    }
  }
  const send = (command: object) => socket.send(JSON.stringify({ channel: 'flow', ...command }))
  return {
    socket,
    frames,
    next,
    send,
    end: () => next(isEnd),
    /**
     * Waits until the robot asks the user something, and sends `data` as the user's answer. Resolves to the
     * data of the robot's question.
     */
    async answer(data: unknown) {
      const question = await next(({ key }) => key === 'sub_window')
      send({ key: 'sub_window', reply_event_id: question.event_id, data })
      return question.data
    },
    /**
     * Returns the texts that the robot has written to its log, with `print` in Python or with the action
     * "Write to log".
     */
    printed: () =>
      frames
        .filter(
          ({ data }) => data.status === 'print' || (data.status === 'res' && data.atomic === '打印日志'),
        )
        .map(({ data }) => data.msg_str),
  }
}

export async function startRun(service: Client, robotId: string, request: object = {}) {
  const { addr } = await service.post<{ addr: string }>('/scheduler/executor/run', {
    project_id: robotId,
    ...request,
  })
  return { addr, ...followRun(addr) }
}
