import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import ParamTable from './ParamTable.vue'

test('a column is as wide as the user has drawn it', async () => {
  const columns = [
    { key: 'name', title: 'Name', width: 80 },
    { key: 'value', title: 'Value' },
  ]
  const { container } = render(ParamTable, { props: { rows: [], columns, resizable: true } })
  const header = container.querySelector('th')
  const handle = container.querySelector('.ant-table-resize-handle')
  const point = (type: string, clientX: number) =>
    handle?.dispatchEvent(new MouseEvent(type, { clientX, bubbles: true }))
  point('mousedown', 80)
  point('mousemove', 120)
  point('mouseup', 130)
  await expect.poll(() => header?.offsetWidth).toBe(130)
})
