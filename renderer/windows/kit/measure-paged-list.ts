import { Table, type TableColumnsType } from '@/ui'
import { createApp, h, nextTick, shallowRef, type VNodeChild } from 'vue'
import { i18next_default } from '@/foundation/i18n/i18n'
import { delay } from 'es-toolkit'
import { createDeferred } from '@/foundation/helpers/promises'
import StatusCircle from '@/ui/status/StatusCircle.vue'
import type { NormalTableOption, TablePage } from '@/ui/table/normal-table-option'
import NormalTable from '@/ui/table/NormalTable.vue'

interface Robot {
  id: number
  name: string
  status: string
}

const ROWS = 100
const ROUNDS = 10

const robots: Robot[] = Array.from({ length: ROWS }, (_, id) => ({
  id,
  name: `Robot ${id}`,
  status: 'editing',
}))
const columns: TableColumnsType<Robot> = [
  { title: 'Name', dataIndex: 'name', ellipsis: true },
  { title: 'Number', dataIndex: 'id', sorter: true },
  { title: 'Copy', dataIndex: 'name' },
  { title: 'Status', dataIndex: 'status', customRender: ({ text }) => h(StatusCircle, { type: text }) },
  { title: 'Again', dataIndex: 'status' },
]

/** A list that is still empty. It displays its rows after `giveRows` was called. */
interface WaitingList {
  render: () => VNodeChild
  giveRows: () => void
}

export function createBareTable(): WaitingList {
  const rows = shallowRef<Robot[]>()
  const settings = { columns, rowKey: 'id', size: 'small', pagination: false, scroll: { y: 500 } } as const
  return {
    render: () => rows.value && h(Table, { ...settings, dataSource: rows.value }),
    giveRows: () => (rows.value = robots),
  }
}

export function createPagedList(): WaitingList {
  const answer = createDeferred<TablePage<Robot>>()
  const option: NormalTableOption<Robot> = {
    getData: () => answer.promise,
    params: {},
    pageConfig: { pageSize: ROWS },
    tableProps: { columns, rowKey: 'id' },
  }
  return {
    render: () => h(NormalTable<Robot, object>, { option }),
    giveRows: () => answer.resolve({ records: robots, total: ROWS }),
  }
}

async function measureOnce({ render, giveRows }: WaitingList): Promise<number> {
  const container = document.body.appendChild(document.createElement('div'))
  container.style.cssText = 'position: fixed; inset: 0; height: 600px'
  const app = createApp(render).use(i18next_default)
  app.mount(container)
  await delay(50)

  const start = performance.now()
  giveRows()
  while (container.querySelectorAll('[data-row-key]').length < ROWS) await nextTick()
  // Also measure how long the table needs to adapt its layout after the rows were rendered.
  await nextTick()
  container.getBoundingClientRect()
  const time = performance.now() - start

  app.unmount()
  container.remove()
  return time
}

/** Measures how many milliseconds a list needs to display its rows, from the moment when it receives them. */
export async function measureDisplayTime(createList: () => WaitingList): Promise<number> {
  let fastest = Infinity
  // Use the fastest round, because it was disturbed least by other programs.
  for (let round = 0; round < ROUNDS; round++) fastest = Math.min(fastest, await measureOnce(createList()))
  return fastest
}
