import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, watchEffect } from 'vue'
import type { NormalTableOption, TablePage } from './normal-table-option'
import { countRowsOnPage, usePagedList } from './use-paged-list'

interface Robot {
  name: string
}

const scope = effectScope()

function list(option: NormalTableOption<Robot>) {
  const created = scope.run(() => usePagedList(option))
  if (!created) throw new Error('The scope has ended')
  return created
}

/** Creates a fake server with 31 robots, which records the parameters of all requests. */
function service() {
  const questions: object[] = []
  return {
    questions,
    async getData(params: object): Promise<TablePage<Robot>> {
      questions.push({ ...params })
      return { records: [{ name: 'Invoices' }], total: 31 }
    },
  }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('searches once the user pauses, from the first page on, and keeps size and order', async () => {
  const { questions, getData } = service()
  const params = { name: '' }
  const { goToPage, sort, search } = list({ getData, params })
  await goToPage(2, 30)
  await sort({ field: 'name', order: 'descend' })
  for (const name of ['i', 'in', 'inv']) {
    params.name = name
    search()
    await vi.advanceTimersByTimeAsync(299)
  }
  expect(questions).toHaveLength(2)
  await vi.advanceTimersByTimeAsync(1)
  expect(questions.slice(1)).toEqual([
    { name: '', pageNo: 2, pageSize: 30, sortBy: 'name', sortType: 'desc' },
    { name: 'inv', pageNo: 1, pageSize: 30, sortBy: 'name', sortType: 'desc' },
  ])
  await sort(undefined)
  expect(questions.at(-1)).toMatchObject({ sortBy: '', sortType: '' })
})

test('shows only the answer to its newest question', async () => {
  const answers: ((page: TablePage<Robot>) => void)[] = []
  const { rows, loading, pagination, load } = list({
    params: {},
    getData: () => new Promise((resolve) => answers.push(resolve)),
  })
  const older = load()
  const newer = load()
  answers[1]?.({ records: [{ name: 'new' }], total: 1 })
  await newer
  answers[0]?.({ records: [{ name: 'old' }], total: 9 })
  await older
  expect(rows.value).toEqual([{ name: 'new' }])
  expect(pagination.total).toBe(1)
  expect(loading.value).toBe(false)
})

test.each([
  { deleted: undefined, page: 2 },
  { deleted: 31, page: 1 },
  { deleted: 0, page: 3 },
])('goes to page $page after $deleted of 31 rows were deleted on page 3', async ({ deleted, page }) => {
  const { questions, getData } = service()
  const { goToPage, refreshWithDelete } = list({ getData, params: {} })
  await goToPage(3)
  await refreshWithDelete(deleted)
  expect(questions.at(-1)).toMatchObject({ pageNo: page })
})

test('shows the last page that is left when the rows of this one have gone elsewhere', async () => {
  const records = [{ name: 'Invoices' }]
  const { rows, pagination, goToPage } = list({
    getData: async ({ pageNo }: { pageNo?: number }) => ({ records: pageNo === 2 ? records : [], total: 16 }),
    params: {},
  })
  await goToPage(5)
  expect(rows.value).toEqual(records)
  expect(pagination.current).toBe(2)
})

test('is empty after a failure, says that it has failed, and passes on what nobody expected', async () => {
  const getData = vi.fn(service().getData)
  const { rows, loading, hasFailed, pagination, load } = list({ getData, params: {} })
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

test('writes no paging into the query of a list without pages, and uses the names that a page gives', async () => {
  const { questions, getData } = service()
  await list({ getData, params: {}, page: false }).load()
  await list({ getData, params: {}, pageParams: { pageNoName: 'page', pageSizeName: 'size' } }).load()
  expect(questions).toEqual([{}, { page: 1, size: 15 }])
})

test('lets pages change a field of a row in place', async () => {
  const { rows, load } = list({ getData: service().getData, params: {} })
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
])('has $rows rows on page $current of $total', ({ rows, ...paging }) => {
  expect(countRowsOnPage({ ...paging, pageSize: 15 })).toBe(rows)
})
