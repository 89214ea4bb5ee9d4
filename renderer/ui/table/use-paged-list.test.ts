import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, watchEffect } from 'vue'
import type { NormalTableOption, TablePage } from './normal-table-option'
import { countRowsOnPage, usePagedList } from './use-paged-list'

interface Robot {
  name: string
}

const scope = effectScope()

function createList(option: NormalTableOption<Robot>) {
  const created = scope.run(() => usePagedList(option))
  if (!created) throw new Error('The scope has ended')
  return created
}

/** Creates a fake server with 31 robots, which records the parameters of all requests. */
function createFakeServer() {
  const requests: object[] = []
  return {
    requests,
    async getData(params: object): Promise<TablePage<Robot>> {
      requests.push({ ...params })
      return { records: [{ name: 'Invoices' }], total: 31 }
    },
  }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('if the user types a search text, the list sends one request after a pause of 300 ms', async () => {
  const { requests, getData } = createFakeServer()
  const params = { name: '' }
  const { goToPage, sort, search } = createList({ getData, params })
  await goToPage(2, 30)
  await sort({ field: 'name', order: 'descend' })
  for (const name of ['i', 'in', 'inv']) {
    params.name = name
    search()
    await vi.advanceTimersByTimeAsync(299)
  }
  expect(requests).toHaveLength(2)
  await vi.advanceTimersByTimeAsync(1)
  expect(requests.slice(1)).toEqual([
    { name: '', pageNo: 2, pageSize: 30, sortBy: 'name', sortType: 'desc' },
    { name: 'inv', pageNo: 1, pageSize: 30, sortBy: 'name', sortType: 'desc' },
  ])
  await sort(undefined)
  expect(requests.at(-1)).toMatchObject({ sortBy: '', sortType: '' })
})

test('if two requests overlap, the list shows only the response to the newer request', async () => {
  const responses: ((page: TablePage<Robot>) => void)[] = []
  const { rows, loading, pagination, load } = createList({
    params: {},
    getData: () => new Promise((resolve) => responses.push(resolve)),
  })
  const older = load()
  const newer = load()
  responses[1]?.({ records: [{ name: 'new' }], total: 1 })
  await newer
  responses[0]?.({ records: [{ name: 'old' }], total: 9 })
  await older
  expect(rows.value).toEqual([{ name: 'new' }])
  expect(pagination.total).toBe(1)
  expect(loading.value).toBe(false)
})

test.each([
  { deleted: undefined, page: 2 },
  { deleted: 31, page: 1 },
  { deleted: 0, page: 3 },
])(
  'on page 3 of a list with 31 rows, refreshWithDelete($deleted) loads page $page',
  async ({ deleted, page }) => {
    const { requests, getData } = createFakeServer()
    const { goToPage, refreshWithDelete } = createList({ getData, params: {} })
    await goToPage(3)
    await refreshWithDelete(deleted)
    expect(requests.at(-1)).toMatchObject({ pageNo: page })
  },
)

test('if the requested page no longer exists, the list loads the last existing page', async () => {
  const records = [{ name: 'Invoices' }]
  const { rows, pagination, goToPage } = createList({
    getData: async ({ pageNo }: { pageNo?: number }) => ({ records: pageNo === 2 ? records : [], total: 16 }),
    params: {},
  })
  await goToPage(5)
  expect(rows.value).toEqual(records)
  expect(pagination.current).toBe(2)
})

test('if a request for the list fails, the list is empty and hasFailed is true', async () => {
  const getData = vi.fn(createFakeServer().getData)
  const { rows, loading, hasFailed, pagination, load } = createList({ getData, params: {} })
  await load()
  const fault = new TypeError('x is undefined')
  getData.mockRejectedValueOnce(fault)
  await expect(load()).rejects.toBe(fault)
  expect(rows.value).toEqual([])
  expect(pagination.total).toBe(0)
  expect(loading.value).toBe(false)
  expect(hasFailed.value).toBe(true)
  await load()
  expect(hasFailed.value).toBe(false)
})

test('if paging is switched off for a list, its request contains no page number and no page size', async () => {
  const { requests, getData } = createFakeServer()
  await createList({ getData, params: {}, page: false }).load()
  await createList({ getData, params: {}, pageParams: { pageNoName: 'page', pageSizeName: 'size' } }).load()
  expect(requests).toEqual([{}, { page: 1, size: 15 }])
})

test('if code changes a field of a loaded row, Vue watchers of this field run again', async () => {
  const { rows, load } = createList({ getData: createFakeServer().getData, params: {} })
  await load()
  const seen: (string | undefined)[] = []
  scope.run(() => watchEffect(() => seen.push(rows.value[0]?.name), { flush: 'sync' }))
  const [first] = rows.value
  if (first) first.name = 'Mails'
  expect(seen).toEqual(['Invoices', 'Mails'])
})

test.each([
  { total: 40, current: 1, rows: 15 },
  { total: 40, current: 3, rows: 10 },
  { total: 30, current: 2, rows: 15 },
  { total: 40, current: 4, rows: 0 },
  { total: 0, current: 1, rows: 0 },
])(
  'countRowsOnPage returns $rows for page $current if $total rows are divided into pages of 15',
  ({ rows, ...paging }) => {
    expect(countRowsOnPage({ ...paging, pageSize: 15 })).toBe(rows)
  },
)
