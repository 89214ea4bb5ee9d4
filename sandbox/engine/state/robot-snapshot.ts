import { isEqual, sortBy } from 'es-toolkit'
import { newId } from '../base/new-id'
import type { Row, Table } from '../base/table'
import type { RobotSnapshot } from './rows/robot-snapshot'
import type { State } from './state'

/** The draft, as the editor has saved it. */
export function snapshotOf(state: State, robotId: string): RobotSnapshot {
  const isOwn = (row: { robotId: string }) => row.robotId === robotId
  const groups = state.groups.where(isOwn)
  return {
    processes: state.processes.where(isOwn),
    modules: state.modules.where(isOwn),
    globals: state.globals.where(isOwn),
    parameters: state.parameters.where(isOwn),
    requirements: state.requirements.where(isOwn),
    componentUses: state.componentUses.where(isOwn),
    smartComponents: state.smartComponents.where(isOwn),
    groups,
    elements: state.elements.where(({ groupId }) => groups.some(({ id }) => id === groupId)),
  }
}

/** Makes the draft what the snapshot is, which must be one of this robot. */
export function replaceDraft(state: State, robotId: string, snapshot: RobotSnapshot): void {
  const draft = snapshotOf(state, robotId)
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

const rowsIn = (snapshot: RobotSnapshot): { id: string }[] => Object.values(snapshot).flat()

/** The same for another robot. Every row gets a new id, also wherever a flow or another row names it. */
export function snapshotFor(robotId: string, snapshot: RobotSnapshot): RobotSnapshot {
  const newIds = new Map(rowsIn(snapshot).map(({ id }) => [id, newId()]))
  const text = JSON.stringify(snapshot).replace(/\d+/g, (digits) => newIds.get(digits) ?? digits)
  return JSON.parse(text, (key, value) => (key === 'robotId' ? robotId : value))
}

/** Rows that were restored stand in another order, which is no difference. */
export function isSameSnapshot(one: RobotSnapshot, other: RobotSnapshot): boolean {
  return isEqual(sortBy(rowsIn(one), ['id']), sortBy(rowsIn(other), ['id']))
}
