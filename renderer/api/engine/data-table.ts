import { getBaseUrl } from '@/foundation/transport/env'
import { exactCells } from '@/foundation/transport/exact-numbers'
import { sseClient } from '@/foundation/transport/sse'
import { noTimeout, post, quiet } from '../request'

export type CellValue = string | number | boolean | null

export interface Sheet {
  name: string
  data: CellValue[][]
  max_row: number
  max_column: number
}

export interface DataTable {
  sheets: Sheet[]
  active_sheet: string
}

export interface CellUpdate {
  /** The name of the sheet. Without a name, the first sheet is changed. */
  sheet?: string
  row: number
  col: number
  value: CellValue
}

interface DataTableEvent {
  /** What has happened to the data table: `file_changed` or `file_deleted`. */
  event?: string
  data: unknown
}

const tableOf = (robotId: string) => ({ project_id: robotId, filename: 'data_table' })

/** Opens the data table of a robot. If the engine hasn't created the table yet, the result has no sheets. */
export async function openDataTable(robotId: string): Promise<DataTable> {
  const options = { ...quiet, ...exactCells }
  const table = await post<Partial<DataTable> | null>('/scheduler/datatable/open', tableOf(robotId), options)
  return {
    active_sheet: '',
    ...table,
    sheets: (table?.sheets ?? []).map((sheet) => ({ ...sheet, data: sheet.data ?? [] })),
  }
}
/**
 * Request options without a time limit, because a long list of changes takes a while. If the client stopped
 * waiting, it would report a failure, but the engine would still store the changes.
 */
const withoutTimeLimit = { ...quiet, ...noTimeout }
export const updateDataTableCells = (robotId: string, updates: CellUpdate[]) =>
  post('/scheduler/datatable/update-cells', { ...tableOf(robotId), updates }, withoutTimeLimit)
export const closeDataTable = (robotId: string) => post('/scheduler/datatable/close', tableOf(robotId), quiet)
export const deleteDataTable = (robotId: string) =>
  post('/scheduler/datatable/delete', tableOf(robotId), withoutTimeLimit)

/**
 * Calls `onChange` after each change of a robot's data table. `onEnd` is called when the connection has ended
 * and no more changes will be reported.
 */
export function subscribeDataTable(
  robotId: string,
  onChange?: (change: DataTableEvent) => void,
  onEnd?: () => void,
): AbortController {
  const url = `${getBaseUrl()}/scheduler/datatable/stream?project_id=${robotId}&filename=data_table`
  return sseClient.get(
    url,
    ({ event, data }) => {
      let change: unknown
      try {
        change = JSON.parse(data)
      } catch (error) {
        console.error('解析 SSE 数据失败:', error, data)
        return
      }
      onChange?.({ event, data: change })
    },
    onEnd,
    { onEnd },
  )
}
