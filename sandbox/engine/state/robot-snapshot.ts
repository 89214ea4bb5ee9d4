import { isEqual, sortBy } from 'es-toolkit'
import { newId } from '../base/new-id'
import type { Row, Table } from '../base/table'
import type { RobotSnapshot } from './rows/robot-snapshot'
import type { State } from './state'

/**
 * Returns everything that belongs to a robot at the moment, such as its flows, Python modules and elements.
 * Published versions aren't included.
 */
export function getDraftSnapshot(state: State, robotId: string): RobotSnapshot {
  const belongsToRobot = (row: { robotId: string }) => row.robotId === robotId
  const groups = state.groups.where(belongsToRobot)
  return {
    processes: state.processes.where(belongsToRobot),
    modules: state.modules.where(belongsToRobot),
    globals: state.globals.where(belongsToRobot),
    parameters: state.parameters.where(belongsToRobot),
    requirements: state.requirements.where(belongsToRobot),
    componentUses: state.componentUses.where(belongsToRobot),
    smartComponents: state.smartComponents.where(belongsToRobot),
    groups,
    elements: state.elements.where(({ groupId }) => groups.some(({ id }) => id === groupId)),
  }
}

/**
 * Replaces the current flows, elements and other parts of a robot by those in a snapshot, for example when
 * the user restores a published version.
 */
export function replaceRobotDraft(state: State, robotId: string, snapshot: RobotSnapshot): void {
  const draft = getDraftSnapshot(state, robotId)
  const replace = <Fields extends object>(
    table: Table<Fields>,
    rowsOf: (of: RobotSnapshot) => Row<Fields>[],
  ) => {
    const kept = new Set(rowsOf(snapshot).map((row) => table.put(row).id))
    for (const { id } of rowsOf(draft)) if (!kept.has(id)) table.remove(id)
  }
  replace(state.processes, ({ processes }) => processes)
  replace(state.modules, ({ modules }) => modules)
  replace(state.globals, ({ globals }) => globals)
  replace(state.parameters, ({ parameters }) => parameters)
  replace(state.requirements, ({ requirements }) => requirements)
  replace(state.componentUses, ({ componentUses }) => componentUses)
  replace(state.smartComponents, ({ smartComponents }) => smartComponents)
  replace(state.groups, ({ groups }) => groups)
  replace(state.elements, ({ elements }) => elements)
}

const allRows = (snapshot: RobotSnapshot): { id: string }[] => Object.values(snapshot).flat()

/**
 * Returns a copy of a snapshot for another robot. Flows, elements and all other parts get new ids, so the old
 * ids are also replaced where a flow refers to them.
 */
export function copySnapshotForRobot(robotId: string, snapshot: RobotSnapshot): RobotSnapshot {
  const newIds = new Map(allRows(snapshot).map(({ id }) => [id, newId()]))
  const text = JSON.stringify(snapshot).replace(/\d+/g, (digits) => newIds.get(digits) ?? digits)
  return JSON.parse(text, (key, value) => (key === 'robotId' ? robotId : value))
}

/**
 * Whether two snapshots of a robot have the same content. The order of the flows, elements and so on is
 * ignored, because it changes when the user restores a published version.
 */
export function isSameSnapshot(first: RobotSnapshot, second: RobotSnapshot): boolean {
  return isEqual(sortBy(allRows(first), ['id']), sortBy(allRows(second), ['id']))
}
