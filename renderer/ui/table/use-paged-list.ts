import { createLatestRequestCheck } from '@/foundation/helpers/latest-request-check'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { debounce } from 'es-toolkit'
import { onScopeDispose, ref, shallowReactive, shallowRef } from 'vue'
import type { NormalTableOption, TablePage } from './normal-table-option'

const SEARCH_DELAY = 300

export interface Sorting {
  field: string
  order: 'ascend' | 'descend'
}

interface Paging {
  total: number
  pageSize: number
  current: number
}

export function countRowsOnPage({ total, pageSize, current }: Paging): number {
  if (total <= 0 || pageSize <= 0 || current <= 0) return 0
  return Math.max(0, Math.min(pageSize, total - pageSize * (current - 1)))
}

/** Loads one page of a list. Loads again when the user searches, changes the page or sorts the rows. */
export function usePagedList<Row extends object>(option: NormalTableOption<Row>) {
  const { pageNoName = 'pageNo', pageSizeName = 'pageSize' } = option.pageParams ?? {}
  const { orderName = 'sortBy', orderStatus = 'sortType' } = option.orderParams ?? {}

  const rows = shallowRef<Row[]>([])
  const loading = ref(false)
  const hasFailed = ref(false)
  /**
   * How the user has sorted the list. Undefined until the user sorts for the first time. Null if the user has
   * switched the sorting off again.
   */
  const sorting = shallowRef<Sorting | null>()
  const pagination = shallowReactive({
    total: 0,
    current: 1,
    pageSize: 15,
    pageSizeOptions: ['15', '30', '50', '100'],
    size: 'small' as const,
    showSizeChanger: true,
    showQuickJumper: true,
    ...option.pageConfig,
  })

  const newQuestion = createLatestRequestCheck()

  async function requestPage(params: object): Promise<TablePage<Row>> {
    const { records, total } = (await option.getData?.(params)) ?? { records: [], total: 0 }
    // Make each row reactive, because other code changes fields of a row directly, and the new values must be
    // displayed.
    return { records: records.map((row) => shallowReactive(row)), total }
  }

  function show(page?: TablePage<Row>): void {
    rows.value = page?.records ?? []
    pagination.total = page?.total ?? 0
    hasFailed.value = !page
    loading.value = false
  }

  async function load(): Promise<void> {
    const params = option.params ?? {}
    if (option.page !== false) {
      Object.assign(params, { [pageSizeName]: pagination.pageSize, [pageNoName]: pagination.current })
    }
    if (sorting.value !== undefined) {
      const direction = sorting.value && (sorting.value.order === 'ascend' ? 'asc' : 'desc')
      Object.assign(params, { [orderName]: sorting.value?.field ?? '', [orderStatus]: direction ?? '' })
    }
    const isNewest = newQuestion()
    loading.value = true
    try {
      const page = await requestPage(params)
      if (!isNewest()) return
      // The current page of the list may no longer exist, because rows were deleted elsewhere, or the user
      // has switched to another workspace. Then load the last page.
      const lastPage = Math.ceil(page.total / pagination.pageSize)
      if (!page.records.length && lastPage && pagination.current > lastPage) return await goToPage(lastPage)
      show(page)
    } catch (failure) {
      if (isNewest()) show()
      rethrowUnlessReported(failure)
    }
  }

  function goToPage(page: number, pageSize = pagination.pageSize): Promise<void> {
    pagination.current = page
    pagination.pageSize = pageSize
    return load()
  }

  /** Loads the first page of the search results as soon as the user pauses typing. */
  const search = debounce(() => void goToPage(1), SEARCH_DELAY)
  onScopeDispose(search.cancel)

  return {
    rows,
    loading,
    hasFailed,
    sorting,
    pagination,
    load,
    goToPage,
    search,
    sort(order?: Sorting): Promise<void> {
      sorting.value = order ?? null
      return load()
    },
    refreshWithDelete(count = 1): Promise<void> {
      const lastPage = Math.ceil((pagination.total - count) / pagination.pageSize)
      return goToPage(Math.max(1, Math.min(pagination.current, lastPage)))
    },
  }
}
