import { Failure } from '../../base/failure'
import { EventStream } from '../../http/event-stream'
import type { LocalRequestGroup } from '../local-request-group'
import { getSheets, writeCell } from './sheets'

export const dataTableRequests: LocalRequestGroup = ({ post, bare }, { state, executor }) => {
  const { robots, dataTables } = state
  const listeners = new Map<string, Set<EventStream>>()
  const notifyListeners = (robotId: string, event: 'file_changed' | 'file_deleted') => {
    for (const listener of listeners.get(robotId) ?? []) listener.send(event, { project_id: robotId })
  }
  executor.onTableSaved((robotId) => notifyListeners(robotId, 'file_changed'))

  post('/scheduler/datatable/open', (args) => {
    const sheets = getSheets(state, robots.get(args.text('project_id')).id)
    return {
      active_sheet: sheets[0]?.name,
      sheets: sheets.map(({ name, data }) => ({
        name,
        data,
        max_row: data.length,
        max_column: data.reduce((widest, cells) => Math.max(widest, cells.length), 0),
      })),
    }
  })
  post('/scheduler/datatable/update-cells', (args) => {
    const robotId = robots.get(args.text('project_id')).id
    // If a robot is running, first store its changes to the data table. Otherwise, the robot would later
    // overwrite the user's change.
    executor.run?.table.save()
    const sheets = structuredClone(getSheets(state, robotId))
    for (const update of args.records('updates')) {
      // If the editor doesn't display any sheet yet, the request contains no name of a sheet. In this case,
      // change the first sheet.
      const name = update.optionalText('sheet') || sheets[0]?.name
      const sheet = sheets.find((candidate) => candidate.name === name)
      if (!sheet) throw new Failure('There is no such sheet.')
      writeCell(sheet, update.wholeNumber('row'), update.wholeNumber('col'), update.value('value'))
    }
    dataTables.put({ id: robotId, sheets })
    notifyListeners(robotId, 'file_changed')
  })
  post('/scheduler/datatable/delete', (args) => {
    const robotId = robots.get(args.text('project_id')).id
    executor.run?.table.save()
    dataTables.remove(robotId)
    notifyListeners(robotId, 'file_deleted')
  })
  // The engine doesn't keep the file of the data table open, so nothing has to be closed.
  post('/scheduler/datatable/close', () => null)

  bare('GET', '/scheduler/datatable/stream', (args, reply) => {
    const robotId = robots.get(args.text('project_id')).id
    const robotListeners = listeners.get(robotId) ?? new Set()
    listeners.set(robotId, robotListeners)
    const stream = new EventStream(reply, () => robotListeners.delete(stream))
    robotListeners.add(stream)
    // The editor opens this stream after it has started a run. A short run may already have changed the data
    // table before the stream was opened, so report this change now.
    const { run } = executor
    if (run?.order.robot.id === robotId && run.table.isChanged) {
      stream.send('file_changed', { project_id: robotId })
    }
  })
}
