import RpaDataGrid from '@/ui/data-grid/RpaDataGrid.vue'
import { mountPage } from '@/ui/frame/mount-page'
import { h, shallowRef } from 'vue'

const columns = ['log_level', 'event_time', 'process', 'line', 'msg_str'].map((field) => ({
  field,
  title: field,
}))
const dataSource = shallowRef<object[]>()

/**
 * Loads the log in the same way as the client's log viewer, so that the benchmark only compares how fast the
 * log is displayed.
 */
async function open(): Promise<void> {
  const answer: { data: string } = await (await fetch('/api/robot/robot-record/log')).json()
  const entries: { event_time: number; data: object }[] = JSON.parse(answer.data)
  dataSource.value = entries.map(({ event_time, data }) => ({ event_time, ...data }))
}

await mountPage(() => [
  h('button', { onClick: open }, 'Log Details'),
  dataSource.value &&
    h(RpaDataGrid, { height: 640, columns, dataSource: dataSource.value, isScrollBottom: true }),
])
