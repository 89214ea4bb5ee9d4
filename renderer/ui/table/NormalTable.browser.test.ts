import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { defineComponent, h } from 'vue'
import { createDeferred } from '@/foundation/helpers/promises'
import { ReportedError } from '@/foundation/page/failures'
import type { NormalTableOption, TablePage } from './normal-table-option'
import NormalTable from './NormalTable.vue'

interface Robot {
  id: number
  name: string
}

const robots = (count: number): Robot[] =>
  Array.from({ length: count }, (_, index) => ({ id: index + 1, name: `Robot ${index + 1}` }))

interface Query {
  name?: string
  pageNo?: number
}

/** Renders a list of 20 robots, 15 of them on the first page, in a box with the given height. */
function show(option: Partial<NormalTableOption<Robot, Query>> = {}, height = 400) {
  const getData = vi.fn(async ({ pageNo = 1 }: Query) => ({
    records: pageNo === 1 ? robots(15) : robots(5),
    total: 20,
  }))
  const completeOption: NormalTableOption<Robot, Query> = {
    getData,
    params: {},
    tableProps: {
      rowKey: 'id',
      columns: [
        { title: 'projectName', dataIndex: 'name', sorter: true },
        { title: 'As it stands', dataIndex: 'id', sorter: true },
      ],
    },
    ...option,
  }
  const style = { height: `${height}px`, width: '900px' }
  const screen = render(
    defineComponent(
      () => () => h('div', { style }, [h(NormalTable<Robot, Query>, { option: completeOption })]),
    ),
  )
  return { screen, getData, option: completeOption }
}

test('if a column title is a translation key, the table shows the translated text', async () => {
  const { screen } = show()
  await expect.element(screen.getByText('Robot 15')).toBeInTheDocument()
  await expect.element(screen.getByText('Application Name')).toBeVisible()
  await expect.element(screen.getByText('As it stands')).toBeVisible()
  await expect.element(screen.getByText('A total of 20 items')).toBeVisible()
  const rows = screen.container.querySelector('.ant-table-body')
  expect(rows?.scrollHeight).toBeGreaterThan(rows?.clientHeight ?? Infinity)
})

test('if a table is too narrow for its columns, a column without a fixed width is still visible', async () => {
  const columns = [
    { title: 'Wide', dataIndex: 'name', width: 880 },
    { title: 'Without a width', dataIndex: 'id' },
  ]
  const { screen } = show({ tableProps: { rowKey: 'id', columns } })
  await expect.element(screen.getByText('Robot 1', { exact: true })).toBeVisible()
  const header = () => screen.getByText('Without a width').element().closest('th')
  await expect.poll(() => header()?.clientWidth).toBeGreaterThan(80)
  // The two columns are wider than the list, but the last column must stay visible.
  // `clientWidth` excludes the scrollbar, which takes space from the columns.
  const visibleWidth = () => screen.container.querySelector('.ant-table-body')?.clientWidth
  await expect.poll(() => header()?.getBoundingClientRect().right).toBe(visibleWidth())
})

test('if the user opens the next page of a sorted table, the table stays sorted', async () => {
  const { screen, getData } = show({}, 450)
  await screen.getByText('Application Name').click()
  await screen.getByRole('listitem', { name: '2' }).click()
  await expect.poll(() => screen.container.querySelector('.ant-table-body')).toBeNull()
  expect(getData).toHaveBeenLastCalledWith(
    expect.objectContaining({ pageNo: 2, sortBy: 'name', sortType: 'asc' }),
  )
  expect(screen.container.querySelector('.ant-table-column-sorter-up.active')).not.toBeNull()

  await screen.getByText('As it stands').click()
  const sorted = () => [...screen.container.querySelectorAll('th:has(.active)')].map((th) => th.textContent)
  await expect.poll(sorted).toEqual(['As it stands'])
})

test('if a larger page size leaves only one page, the table loads this page with a single request', async () => {
  // In a narrow window, Ant Design Vue offers no choice of page sizes.
  await page.viewport(1280, 750)
  const { screen, getData } = show()
  await screen.getByRole('listitem', { name: '2' }).click()
  await screen.getByText('15 / page').click()
  await page.getByText('30 / page').click()
  await expect.element(screen.getByText('30 / page').first()).toBeVisible()
  expect(getData).toHaveBeenCalledTimes(3)
  expect(getData).toHaveBeenLastCalledWith(expect.objectContaining({ pageNo: 1, pageSize: 30 }))
})

test('if the user types into the search field, the table requests page 1 with the typed text', async () => {
  const { screen, getData } = show({
    formList: [{ componentType: 'input', bind: 'name', label: 'projectName' }],
  })
  await screen.getByPlaceholder('Please enter Application Name').fill('inv')
  await expect.poll(() => getData.mock.calls.length).toBe(2)
  expect(getData).toHaveBeenLastCalledWith(expect.objectContaining({ name: 'inv', pageNo: 1 }))
})

test('if the parent component sets a new search text, the search field of the table shows this text', async () => {
  const onOwnValue = vi.fn()
  const { screen, getData, option } = show({
    formList: [
      { componentType: 'input', bind: 'name', placeholder: 'Bound' },
      { componentType: 'input', isTrim: true, placeholder: 'Own', 'onUpdate:value': onOwnValue },
    ],
  })
  option.params = { name: 'in' }
  await expect.element(screen.getByPlaceholder('Bound')).toHaveValue('in')
  await screen.getByPlaceholder('Bound').fill('inv')
  await expect.poll(() => getData.mock.calls.length).toBe(2)
  expect(getData).toHaveBeenLastCalledWith(expect.objectContaining({ name: 'inv' }))

  await screen.getByPlaceholder('Own').fill('x')
  await expect.poll(() => getData.mock.calls.length).toBe(3)
  expect(onOwnValue).toHaveBeenCalledExactlyOnceWith('x')
})

test('if only one page of results is left while the user types a page number, the table throws no error', async () => {
  // In a narrow window, Ant Design Vue hides the "Go to" field.
  await page.viewport(1280, 750)
  const found = createDeferred<TablePage<Robot>>()
  const { screen } = show({
    getData: async ({ name }) => (name ? found.promise : { records: robots(1), total: 20 }),
    formList: [{ componentType: 'input', bind: 'name', placeholder: 'Name' }],
  })
  await screen.getByPlaceholder('Name').fill('inv')
  await screen.getByText('Go to').getByRole('textbox').fill('2')
  found.resolve({ records: robots(1), total: 1 })
  // The test would fail here if the removed "Go to" field had thrown an error.
  await expect.element(screen.getByText('A total of 1 items')).toBeVisible()
})

test('if the user opens the next page of a table, the table scrolls to the top', async () => {
  const { screen } = show({ getData: async () => ({ records: robots(15), total: 45 }) })
  await screen.getByText('Robot 15').hover()
  const scrolled = () => screen.container.querySelector('.ant-table-body')?.scrollTop
  expect(scrolled()).toBeGreaterThan(0)
  await screen.getByRole('listitem', { name: '2' }).click()
  await expect.poll(scrolled).toBe(0)
})

test("if the rows of a table can't be loaded, the table shows an error and a button to try again", async () => {
  const getData = vi.fn(async () => ({ records: robots(1), total: 1 }))
  getData.mockRejectedValueOnce(new ReportedError('unreachable'))
  const { screen } = show({ getData, emptyText: 'No robots' })
  await expect.element(screen.getByText('This could not be loaded')).toBeVisible()
  await expect.element(screen.getByText('No robots')).not.toBeInTheDocument()
  await screen.getByRole('button', { name: 'Try again' }).click()
  await expect.element(screen.getByText('Robot 1')).toBeVisible()
})

test('an empty table shows the configured text and a button for the configured action', async () => {
  const onAction = vi.fn()
  const { screen } = show({
    getData: undefined,
    emptyConfig: { description: 'No robots', actionText: 'New', onAction },
  })
  await expect.element(screen.getByText('No robots')).toBeVisible()
  await screen.getByRole('button', { name: 'New' }).click()
  expect(onAction).toHaveBeenCalledOnce()
})
