import { onWorkspaceChange } from '@/account/on-workspace-change'
import type { NormalTableButton, NormalTableHandle } from '@/ui'
import type { ShallowRef } from 'vue'
import { useDeleteRunRecords } from './use-delete-run-records'
import { useRowSelection } from './use-row-selection'

/**
 * The common functions of the two tables with run records: the table is loaded again when the user switches
 * to another workspace, and the user can delete one row or all selected rows.
 */
export function useRecordTableActions<Row extends object>(
  table: Readonly<ShallowRef<NormalTableHandle<Row> | null>>,
  sendDelete: (ids: string[]) => Promise<string | null>,
  getRowIds: (rows: Row[]) => string[],
) {
  const reload = () => void table.value?.fetchTableData()
  onWorkspaceChange(reload)

  const refresh = (deletedCount: number) => table.value?.refreshWithDelete(deletedCount)
  const { selected, rowSelection } = useRowSelection(table, getRowIds)
  const batchDelete = useDeleteRunRecords(sendDelete, refresh, selected)
  const buttonList: NormalTableButton[] = [{ label: 'batchDelete', clickFn: () => batchDelete() }]

  return { reload, rowSelection, buttonList, remove: (id: string) => batchDelete([id]) }
}
