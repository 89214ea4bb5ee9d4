import { Failure } from '../../base/failure'
import type { Arguments } from '../../http/arguments'
import { EventStream } from '../../http/event-stream'
import type { DataTable, Sheet } from '../../state/rows/data-table'
import type { LocalFamily } from '../family'

/** The size of a spreadsheet file's sheet. */
const MAX_ROWS = 1_048_576
const MAX_COLUMNS = 16_384

const EMPTY_TABLE: DataTable = { sheets: [{ name: 'Sheet1', data: [] }] }

function writeCell({ data }: Sheet, update: Arguments): void {
  const row = update.wholeNumber('row')
  const column = update.wholeNumber('col')
  if (row >= MAX_ROWS || column >= MAX_COLUMNS) throw new Failure('This cell lies outside the sheet.')
  while (data.length <= row) data.push([])
  const cells = data[row]!
  while (cells.length <= column) cells.push(null)
  cells[column] = update.value('value')
}

export const dataTableRequests: LocalFamily = ({ post, bare }, { state: { robots, dataTables } }) => {
  const listeners = new Map<string, Set<EventStream>>()
  const tell = (robotId: string, event: 'file_changed' | 'file_deleted') => {
    for (const listener of listeners.get(robotId) ?? []) listener.send(event, { project_id: robotId })
  }
  const tableOf = (robotId: string): DataTable =>
    dataTables.has(robotId) ? dataTables.get(robotId) : EMPTY_TABLE

  post('/scheduler/datatable/open', (args) => {
    const { sheets } = tableOf(robots.get(args.text('project_id')).id)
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
    const { sheets } = structuredClone(tableOf(robotId))
    for (const update of args.records('updates')) {
      // A page that shows no sheet yet names none.
      const name = update.optional('sheet') || sheets[0]?.name
      const sheet = sheets.find((candidate) => candidate.name === name)
      if (!sheet) throw new Failure('There is no such sheet.')
      writeCell(sheet, update)
    }
    dataTables.put({ id: robotId, sheets })
    tell(robotId, 'file_changed')
  })
  post('/scheduler/datatable/delete', (args) => {
    const robotId = robots.get(args.text('project_id')).id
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
  })
}
