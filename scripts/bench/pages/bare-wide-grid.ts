import { VxeGrid, type VxeGridInstance } from '@/ui/data-grid/data-grid'
import { mountPage } from '@/ui/frame/mount-page'
import { h, shallowRef } from 'vue'

const grid = shallowRef<VxeGridInstance>()
const settings = {
  height: 260,
  size: 'mini',
  showOverflow: 'title',
  showHeaderOverflow: 'ellipsis',
  virtualXConfig: { enabled: true, gt: 30 },
  virtualYConfig: { enabled: true, gt: 50 },
} as const

await mountPage(() => h(VxeGrid, { ...settings, ref: grid }))

// Receive the rows in the same way as the client's window for data scraping, so that the benchmark only
// compares how fast the rows are displayed.
const socket = new WebSocket('ws://127.0.0.1')
socket.onopen = () => socket.send('')
socket.onmessage = async ({ data }) => {
  const rows: object[] = JSON.parse(data)
  const columns = Object.keys(rows[0] ?? {}).map((field) => ({ field, title: field, width: 120 }))
  await Promise.all([grid.value?.loadColumn(columns), grid.value?.loadData(rows)])
}
