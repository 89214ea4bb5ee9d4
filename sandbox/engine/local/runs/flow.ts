import { isJSON } from 'es-toolkit'
import { Failure } from '../../base/failure'
import { MAIN_PROCESS, type Process } from '../../state/rows/process'
import type { State } from '../../state/state'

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

function atomsOf({ name, json }: Process): Atom[] {
  const atoms = isJSON(json) && JSON.parse(json)
  if (Array.isArray(atoms)) return atoms
  throw new Failure(
    { 'zh-CN': `流程“${name}”已损坏`, 'en-US': `The process "${name}" is damaged` },
    { status: 400 },
  )
}

/** That of the robot's main process, unless another one is named. */
export function flowOf({ processes }: State, robotId: string, processId = ''): Flow {
  const process = processes.find(
    (row) => row.robotId === robotId && (processId ? row.id === processId : row.name === MAIN_PROCESS),
  )
  if (!process) throw new Failure({ 'zh-CN': '流程不存在', 'en-US': 'There is no such process' })
  return { processId: process.id, name: process.name, atoms: atomsOf(process) }
}
