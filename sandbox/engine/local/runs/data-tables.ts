import { Failure } from '../../base/failure'
import { EventStream } from '../../http/event-stream'
import type { LocalFamily } from '../family'
import { sheetsOf, writeCell } from './sheets'

export const dataTableRequests: LocalFamily = ({ post, bare }, { state, executor }) => {
  const { robots, dataTables } = state
  const listeners = new Map<string, Set<EventStream>>()
  const tell = (robotId: string, event: 'file_changed' | 'file_deleted') => {
    for (const listener of listeners.get(robotId) ?? []) listener.send(event, { project_id: robotId })
  }
  executor.onTableSaved((robotId) => tell(robotId, 'file_changed'))

  post('/scheduler/datatable/open', (args) => {
    const sheets = sheetsOf(state, robots.get(args.text('project_id')).id)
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
    // What a run has written but not yet stored would overwrite this change.
    executor.run?.table.save()
    const sheets = structuredClone(sheetsOf(state, robotId))
    for (const update of args.records('updates')) {
      // A page that shows no sheet yet names none.
      const name = update.optional('sheet') || sheets[0]?.name
      const sheet = sheets.find((candidate) => candidate.name === name)
      if (!sheet) throw new Failure('There is no such sheet.')
      writeCell(sheet, update.wholeNumber('row'), update.wholeNumber('col'), update.value('value'))
    }
    dataTables.put({ id: robotId, sheets })
    tell(robotId, 'file_changed')
  })
  post('/scheduler/datatable/delete', (args) => {
    const robotId = robots.get(args.text('project_id')).id
    executor.run?.table.save()
    dataTables.remove(robotId)
    tell(robotId, 'file_deleted')
  })
  // The table is never held open, so there is nothing to release.
  post('/scheduler/datatable/close', () => null)

  bare('GET', '/scheduler/datatable/stream', (args, reply) => {
    const robotId = robots.get(args.text('project_id')).id
    const ofRobot = listeners.get(robotId) ?? new Set()
    listeners.set(robotId, ofRobot)
    const stream = new EventStream(reply, () => ofRobot.delete(stream))
    ofRobot.add(stream)
    // The page only listens once its run has started, and a short run is over by then.
    const { run } = executor
    if (run?.order.robot.id === robotId && run.table.isChanged) {
      stream.send('file_changed', { project_id: robotId })
    }
  })
}
