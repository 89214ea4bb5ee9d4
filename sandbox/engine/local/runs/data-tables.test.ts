import { createParser, type EventSourceMessage } from 'eventsource-parser'
import { expect, test, vi } from 'vitest'
import { node, variable } from '../../samples/flow-builder'
import { SAMPLE_ROBOT_ID } from '../../samples/sample-workspace'
import { startTestEngine } from '../../test-engine'
import { startRun, storeRobot } from '../../test-robots'

const engine = await startTestEngine()
const table = { project_id: SAMPLE_ROBOT_ID, filename: 'data_table' }

async function listen(): Promise<{ heard: string[]; leave: () => void }> {
  const controller = new AbortController()
  const { body } = await fetch(engine.url('/scheduler/datatable/stream', table), {
    signal: controller.signal,
  })
  const heard: string[] = []
  const parser = createParser({
    onEvent: ({ event, data }: EventSourceMessage) => heard.push(`${event} ${data}`),
  })
  const read = async () => {
    for await (const chunk of body!.pipeThrough(new TextDecoderStream())) parser.feed(chunk)
  }
  read().catch(() => undefined)
  return { heard, leave: () => controller.abort() }
}

test('every listener hears of each change, and the gaps of a table are filled', async () => {
  const [first, second] = [await listen(), await listen()]
  await engine.post('/scheduler/datatable/delete', table)
  const updates = [
    { sheet: 'Sheet1', row: 2, col: 1, value: 7 },
    { sheet: 'Sheet1', row: 0, col: 0, value: '合计' },
  ]
  await engine.post('/scheduler/datatable/update-cells', { ...table, updates })
  expect(await engine.post('/scheduler/datatable/open', table)).toEqual({
    active_sheet: 'Sheet1',
    sheets: [{ name: 'Sheet1', data: [['合计'], [], [null, 7]], max_row: 3, max_column: 2 }],
  })
  const events = [expect.stringMatching(/^file_deleted \{/), expect.stringMatching(/^file_changed \{/)]
  await vi.waitFor(() => expect([first.heard, second.heard]).toEqual([events, events]))

  first.leave()
  await engine.post('/scheduler/datatable/update-cells', {
    ...table,
    updates: [{ row: 0, col: 0, value: null }],
  })
  await vi.waitFor(() => expect(second.heard).toHaveLength(3))
})

test.each([
  { row: -1, col: 0 },
  { row: 0, col: 1e9 },
  { row: 0, col: 0, sheet: 'Sheet9' },
])('no cell is written at %o', async (place) => {
  const before = await engine.post('/scheduler/datatable/open', table)
  const updates = [
    { row: 0, col: 0, value: 'first' },
    { ...place, value: 'x' },
  ]
  await expect(engine.post('/scheduler/datatable/update-cells', { ...table, updates })).rejects.toThrow()
  expect(await engine.post('/scheduler/datatable/open', table)).toEqual(before)
})

test('a run reads texts from the table, and writes them, as they are', async () => {
  const texts = [
    '0571',
    '330102198805061517',
    '11010119900307123456',
    '1-2',
    '1E5',
    '+8613800138000',
    '2024/3/5',
    'a\nb',
  ]
  const { robotId } = await storeRobot(engine, 'Copy', [
    node('Code.ForStep', { start: 1, end: texts.length, index: 'row' }),
    node('DataTable.read_cell', { row: variable('row'), column: 'A', cell: 'text' }),
    node('DataTable.write_cell', { row: variable('row'), column: 'B', value: variable('text') }),
    node('Code.ForEnd'),
  ])
  const own = { project_id: robotId, filename: 'data_table' }
  const updates = texts.map((value, row) => ({ row, col: 0, value }))
  await engine.post('/scheduler/datatable/update-cells', { ...own, updates })
  await (await startRun(engine, robotId)).end()
  const { sheets } = await engine.post<{ sheets: { data: unknown[][] }[] }>('/scheduler/datatable/open', own)
  expect(sheets[0]?.data).toEqual(texts.map((text) => [text, text]))
})
