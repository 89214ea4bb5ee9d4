import { Failure } from './failure'
import { MAIN_PROCESS } from './requests/processes'
import type { State } from './state'

/** What a run needs to know of the atoms in a saved process. */
interface Atom {
  id: string
  alias: string
  disabled?: boolean
}

export interface Flow {
  processId: string
  name: string
  atoms: Atom[]
}

/** That of the robot's main process, unless another one is named. */
export function flowOf({ processes }: State, robotId: string, processId = ''): Flow {
  const process = processes.find((row) =>
    processId ? row.id === processId : row.robotId === robotId && row.name === MAIN_PROCESS,
  )
  if (!process) throw new Failure({ 'zh-CN': '流程不存在', 'en-US': 'There is no such process' })
  return { processId: process.id, name: process.name, atoms: JSON.parse(process.json) }
}
