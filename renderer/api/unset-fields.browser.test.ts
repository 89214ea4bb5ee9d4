import axios from 'axios'
import { expect, test } from 'vitest'
import { ReportedError } from '@/foundation/page/failures'
import { http_default } from '@/foundation/transport/http'
import { atomNewList, atomNewTree } from './console/atoms'
import { componentCreate } from './console/components'
import { getTeamMarketList } from './console/market-teams'
import { getNotifyList } from './console/notifications'
import { parseTriggerSettings } from './console/trigger-settings'
import { getSupportedBrowsers } from './engine/browser-plugins'
import { openDataTable } from './engine/data-table'
import { getTaskQueueList } from './engine/triggers'

const page = { pageNo: 1, pageSize: 10 }

/**
 * Simulates a response of the server that contains this data. If `json` is given, the response contains this
 * JSON text instead.
 */
function respondWith(path: string, data: unknown, json?: string): void {
  axios.defaults.adapter = async (config) => {
    expect(config.url).toBe(path)
    const envelope = json ? `{"code":"000000","data":${json}}` : { code: '000000', data }
    return { data: envelope, status: 200, statusText: 'OK', headers: {}, config }
  }
  http_default.init()
  http_default.resolveReadyPromise()
}

test.each<[string, unknown, () => unknown, unknown]>([
  [
    '/api/robot/atom-new/list',
    [{ atomContent: '{"key":"a","version":1,"inputList":null,"outputList":[{"key":"b","options":null}]}' }],
    () => atomNewList(['a']),
    [{ key: 'a', version: 1, outputList: [{ key: 'b' }] }],
  ],
  [
    '/api/robot/atom-new/tree',
    '{"atomicTree":null,"types":{"Str":{"key":"Str","channel":null}}}',
    async () => {
      const { atomicTree, types } = await atomNewTree()
      return { atomicTree, types }
    },
    { atomicTree: [], types: { Str: { key: 'Str', channel: '' } } },
  ],
  [
    '/api/robot/notify/notify-List',
    { records: null, total: 0, pages: null },
    () => getNotifyList(page),
    { records: [], total: 0, pages: 0 },
  ],
  [
    '/trigger/task/queue/status',
    { current_tasks: [{ unique_id: '1', callback_project_ids: null }], pagination: null },
    () => getTaskQueueList({ name: '' }),
    { records: [{ unique_id: '1', callback_project_ids: [] }], total: 0 },
  ],
  [
    '/scheduler/datatable/open',
    {
      active_sheet: 'A',
      sheets: [
        { name: 'A', data: null },
        { name: 'B', data: [['x', null]] },
      ],
    },
    () => openDataTable('1'),
    {
      active_sheet: 'A',
      sheets: [
        { name: 'A', data: [] },
        { name: 'B', data: [['x', null]] },
      ],
    },
  ],
  ['/scheduler/browser/plugins/get_support', { browsers: null }, getSupportedBrowsers, []],
])(
  'null fields in the response to %s are omitted if optional, and otherwise get an empty value',
  async (path, data, sendRequest, expected) => {
    respondWith(path, data)
    expect(await sendRequest()).toEqual(expected)
  },
)

test.each<[string, () => Promise<unknown>]>([
  ['/api/robot/notify/notify-List', () => getNotifyList(page)],
  ['/api/robot/market-team/get-list', getTeamMarketList],
  ['/api/robot/component/create', () => componentCreate({ componentName: 'Tax' })],
])(
  'if the response to %s contains data of the wrong type, the request fails with an error',
  async (path, sendRequest) => {
    for (const data of [5, 'down']) {
      respondWith(path, data)
      await expect(sendRequest()).rejects.toThrow(ReportedError)
    }
  },
)

test('parseTriggerSettings leaves out settings that are null', () => {
  expect(parseTriggerSettings('{"minutes":5,"shortcuts":null}')).toStrictEqual({ minutes: 5 })
})

test('openDataTable returns whole numbers with more than 15 digits as strings', async () => {
  const text = '\\", [330102198805061517, \\'
  const rows = `[[330102198805061517, 0.30000000000000004, 5, ${JSON.stringify(text)}, -1234567890123456]]`
  respondWith('/scheduler/datatable/open', undefined, `{"sheets":[{"name":"A","data":${rows}}]}`)
  const { sheets } = await openDataTable('1')
  expect(sheets[0]?.data).toEqual([['330102198805061517', 0.1 + 0.2, 5, text, '-1234567890123456']])
})
