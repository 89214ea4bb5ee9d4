import { onWorkspaceChange } from '@/account/on-workspace-change'
import type { RobotDataSource, RobotQuery } from '@/api/console/robots'
import { RIcon, type NormalTableOption, type TableColumnType, type TablePage } from '@/ui'
import { h, shallowReactive, type HTMLAttributes, type VNodeChild } from 'vue'

interface RobotTable<Row> {
  dataSource?: RobotDataSource
  getData: (query: RobotQuery) => Promise<TablePage<Row>>
  reload: () => unknown
  rowKey: keyof Row & string
  nameCell: (row: Row) => VNodeChild
  /** The columns that follow the name and the time of the last change. */
  columns: TableColumnType<Row>[]
  customRow: (row: Row) => HTMLAttributes
}

export const formatVersion = (version: number | string): string => (Number(version) ? `V${version}` : '--')

/**
 * Returns the configuration of a table that lists robots, with a search field and the columns for the name
 * and the last change. The table is loaded again when the user switches to another workspace.
 */
export function useRobotTableOption<Row extends object>(
  table: RobotTable<Row>,
): NormalTableOption<Row, RobotQuery> {
  const { dataSource, getData, reload, rowKey, nameCell, columns, customRow } = table
  onWorkspaceChange(reload)

  const nameColumn = shallowReactive<TableColumnType<Row>>({
    key: 'robotName',
    title: 'projectName',
    width: 220,
    resizable: true,
    customRender: ({ record }) => nameCell(record),
  })
  const timeColumn = { dataIndex: 'updateTime', title: 'updated', width: 170, sorter: true, ellipsis: true }

  return {
    getData,
    params: { name: '', ...(dataSource && { dataSource }) },
    formList: [
      {
        componentType: 'input',
        bind: 'name',
        placeholder: 'enterName',
        prefix: h(RIcon, { name: 'search' }),
      },
    ],
    tableProps: {
      rowKey,
      customRow,
      columns: [nameColumn, timeColumn, ...columns],
      onResizeColumn: (width: number) => (nameColumn.width = width),
    },
  }
}
