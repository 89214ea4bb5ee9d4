/*
 * Drags the handle in the table header with synthetic mouse events, and waits until the rendered
 * header has the new width.
 */
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import ParamTable from './ParamTable.vue'

test('if the user drags the border of a column header, the column gets the new width', async () => {
  const columns = [
    { key: 'name', title: 'Name', width: 80 },
    { key: 'value', title: 'Value' },
  ]
  const { container } = render(ParamTable, { props: { rows: [], columns, resizable: true } })
  const header = container.querySelector('th')
  const handle = container.querySelector('.ant-table-resize-handle')
  const sendMouseEvent = (type: string, clientX: number) =>
    handle?.dispatchEvent(new MouseEvent(type, { clientX, bubbles: true }))
  // The drag covers 130 - 80 = 50 pixels, so the column grows from 80 to 130. The position of
  // `mouseup` counts, not the last `mousemove` at 120.
  sendMouseEvent('mousedown', 80)
  sendMouseEvent('mousemove', 120)
  sendMouseEvent('mouseup', 130)
  await expect.poll(() => header?.offsetWidth).toBe(130)
})
