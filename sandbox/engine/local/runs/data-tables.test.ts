/*
 * Tests the data table through the HTTP interface of a test engine: the events about changes, the
 * rejection of invalid updates, and the copying of texts by a robot. The tests share one engine,
 * and the first two also share the table of the sample robot, so they either delete the table
 * first or compare it with its earlier state.
 */
import { createParser, type EventSourceMessage } from 'eventsource-parser'
import { expect, test, vi } from 'vitest'
import { node, variable } from '../../samples/flow-builder'
import { SAMPLE_ROBOT_ID } from '../../samples/sample-workspace'
import { startTestEngine } from '../../test-engine'
import { startRun, storeRobot } from '../../test-robots'

const engine = await startTestEngine()
const table = { project_id: SAMPLE_ROBOT_ID, filename: 'data_table' }

/**
 * Connects to the event stream and returns at once, while the events are still being collected in
 * the background. The returned array keeps growing, so tests have to wait for its content.
 */
async function openEventStream(): Promise<{ receivedEvents: string[]; closeStream: () => void }> {
  const controller = new AbortController()
  const { body } = await fetch(engine.url('/scheduler/datatable/stream', table), {
    signal: controller.signal,
  })
  const receivedEvents: string[] = []
  const parser = createParser({
    onEvent: ({ event, data }: EventSourceMessage) => receivedEvents.push(`${event} ${data}`),
  })
  const read = async () => {
    // The decoder stream keeps incomplete characters until the next chunk, so a Chinese character
    // split between two chunks stays intact.
    for await (const chunk of body!.pipeThrough(new TextDecoderStream())) parser.feed(chunk)
  }
  // Don't await the reading, because it lasts as long as the stream is open. Closing the stream
  // makes it fail, and this error is expected.
  read().catch(() => undefined)
  return { receivedEvents, closeStream: () => controller.abort() }
}

test('every open event stream of a data table reports each change of this table', async () => {
  const [first, second] = [await openEventStream(), await openEventStream()]
  // Start from an empty table, because the content is compared exactly below.
  await engine.post('/scheduler/datatable/delete', table)
  const updates = [
    { sheet: 'Sheet1', row: 2, col: 1, value: 7 },
    { sheet: 'Sheet1', row: 0, col: 0, value: '合计' },
  ]
  await engine.post('/scheduler/datatable/update-cells', { ...table, updates })
  // Positions in updates start at 0, so row 2 and column 1 give a `max_row` of 3 and a
  // `max_column` of 2. Skipped cells before a value are null, and an untouched row is an empty
  // list.
  expect(await engine.post('/scheduler/datatable/open', table)).toEqual({
    active_sheet: 'Sheet1',
    sheets: [{ name: 'Sheet1', data: [['合计'], [], [null, 7]], max_row: 3, max_column: 2 }],
  })
  // The two updates were sent in one request, so they cause a single event.
  const events = [expect.stringMatching(/^file_deleted \{/), expect.stringMatching(/^file_changed \{/)]
  await vi.waitFor(() => expect([first.receivedEvents, second.receivedEvents]).toEqual([events, events]))

  first.closeStream()
  await engine.post('/scheduler/datatable/update-cells', {
    ...table,
    updates: [{ row: 0, col: 0, value: null }],
  })
  // The third event shows that closing one stream doesn't end the other.
  await vi.waitFor(() => expect(second.receivedEvents).toHaveLength(3))
})

test.each([
  { row: -1, col: 0 },
  { row: 0, col: 1e9 },
  { row: 0, col: 0, sheet: 'Sheet9' },
])(
  'if an update contains a cell with the invalid position %j, no cell of the data table changes',
  async (position) => {
    const before = await engine.post('/scheduler/datatable/open', table)
    // The valid update comes first, so the test would notice if cells were written before all
    // positions had been checked.
    const updates = [
      { row: 0, col: 0, value: 'first' },
      { ...position, value: 'x' },
    ]
    await expect(engine.post('/scheduler/datatable/update-cells', { ...table, updates })).rejects.toThrow()
    expect(await engine.post('/scheduler/datatable/open', table)).toEqual(before)
  },
)

test('if a robot copies cells of a data table, texts like 0571 or 1-2 do not become numbers or dates', async () => {
  // As numbers, "0571" would lose its zero, "1E5" would become 100000, and the 18-digit and
  // 20-digit texts would lose digits, because they exceed the range of exact integers.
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
  const tableOfRobot = { project_id: robotId, filename: 'data_table' }
  // Here rows count from 0, whereas the loop in the flow counts from 1: index 0 is row 1 of the
  // robot.
  const updates = texts.map((value, row) => ({ row, col: 0, value }))
  await engine.post('/scheduler/datatable/update-cells', { ...tableOfRobot, updates })
  await (await startRun(engine, robotId)).end()
  const { sheets } = await engine.post<{ sheets: { data: unknown[][] }[] }>(
    '/scheduler/datatable/open',
    tableOfRobot,
  )
  expect(sheets[0]?.data).toEqual(texts.map((text) => [text, text]))
})
