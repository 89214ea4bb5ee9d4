import type { BatchColumn, BatchElementData, BatchPickPath } from '@common/batch-protocol'
import { omit } from 'es-toolkit'
import { until } from '@vueuse/core'
import { computed, ref, shallowRef } from 'vue'
import { abortPickerOperations } from '@/automation/picking/picker-connection'
import { usePickStore } from '@/automation/picking/pick-store'
import { t } from '@/foundation/i18n/i18n'
import { confirm, message } from '@/ui'
import {
  createElementData,
  emptyBatch,
  hasDependentColumns,
  pickOriginFields,
  createBatchFromElement,
  applyFetchedData,
  applyHeaders,
  addPickedColumn,
  createBatchFromTableColumn,
  replaceByWholeTable,
  type Batch,
  type ColumnPosition,
} from './batch'
import { useBatchPickStore } from './batch-pick-store'

/**
 * Maximum time in milliseconds to wait until the engine has read the data from the web page again. If the
 * page isn't open, no data is received.
 */
const FETCH_TIMEOUT_MS = 10_000

/**
 * After the user has selected a column, the engine closes the connection that was used for this selection.
 * This is the maximum time in milliseconds to wait for that. Then the connection is aborted, and the
 * selection of the next column starts.
 */
const CLOSE_TIMEOUT_MS = 200

const askForWholeTable = () =>
  confirm({
    title: t('presentation'),
    content: t('dataBatch.tableGetConfirm'),
    okText: t('dataBatch.wholeTable'),
    cancelText: t('dataBatch.singleColumn'),
  })

/**
 * Manages the table of data that the user collects from a web page, and lets the user select more data there.
 */
export function useDataBatch() {
  const [picker, checker] = [useBatchPickStore(), usePickStore()]
  const batch = shallowRef(emptyBatch)
  const selectedColumnIndex = ref(-1)
  /** Whether an empty preview explains that the web page with the data may not be open. */
  const checkData = ref(false)
  const isAwaitingPick = ref(false)
  const isLoading = computed(() => isAwaitingPick.value || picker.isFetching)
  const isLocked = computed(() => isLoading.value || picker.isPicking || checker.isChecking)

  function setBatch(next: Batch): void {
    batch.value = next
    selectedColumnIndex.value = -1
  }

  async function pickOnWeb(payload: object) {
    if (isLocked.value) return undefined
    isAwaitingPick.value = true
    const answer = await picker.startBatchPick(payload)
    isAwaitingPick.value = false
    if (!answer || answer.type === 'web') return answer
    return void message.warning(t('dataBatch.noSupportNotWeb'))
  }

  async function addPickedData(
    answer: BatchElementData<BatchPickPath>,
    place?: ColumnPosition,
  ): Promise<Batch | undefined> {
    if (answer.path.isTable) {
      return (await askForWholeTable())
        ? replaceByWholeTable(batch.value, answer)
        : createBatchFromTableColumn(answer)
    }
    if (answer.path.produceType !== 'similar' || !answer.path.values?.length) return undefined
    const next = addPickedColumn(batch.value, answer, place)
    if (!next) void message.warning(t('dataBatch.noSupportTwoPage'))
    return next
  }

  /**
   * Lets the user select data on a web page. After each column, the selection of the next one starts
   * automatically, until the user cancels.
   */
  async function pickColumns(payload: object, place?: ColumnPosition): Promise<void> {
    const answer = await pickOnWeb(payload)
    if (!answer || Array.isArray(answer.path)) return
    const next = await addPickedData({ ...answer, path: answer.path }, place)
    if (next?.type !== 'similar') return next && setBatch(next)
    await until(() => picker.isPicking).toBe(false, { timeout: CLOSE_TIMEOUT_MS })
    if (picker.isPicking) abortPickerOperations()
    await setColumns(next)
    await newBatch()
  }

  /**
   * Lets the user select data on a web page, such as a further column. Existing columns are only kept if they and
   * the new column were selected one by one.
   */
  const newBatch = (place?: ColumnPosition) => {
    if (place) selectedColumnIndex.value = -1
    return pickColumns({ path: { batchType: batch.value.type === 'similar' ? 'similar' : '' } }, place)
  }

  async function addSimilarData(index: number): Promise<void> {
    const column = batch.value.columns[index]
    if (!column || !('xpath' in column)) return void message.warning(t('dataBatch.pleaseSelectColumn'))
    const path = {
      ...omit(column, ['value']),
      checkType: 'visualization',
      matchTypes: [],
      batchType: 'similarAdd',
    }
    await pickColumns({ ...pickOriginFields(column), path }, { index })
  }

  async function batchTableHead(): Promise<void> {
    const answer = await pickOnWeb({ path: { batchType: 'head' } })
    if (Array.isArray(answer?.path)) setBatch(applyHeaders(batch.value, answer.path))
  }

  async function fetchData(data = createElementData(batch.value), timeLimit?: AbortSignal): Promise<void> {
    const fetched = data && (await picker.getBatchData(data, timeLimit))
    if (fetched) setBatch(applyFetchedData(batch.value, fetched))
  }

  /**
   * Replaces the collected data after a column was added or removed. If the cells of some columns depend on
   * other columns, the engine reads all columns again.
   */
  async function setColumns(next: Batch): Promise<void> {
    const former = batch.value
    setBatch(next)
    if ([former, next].some(hasDependentColumns)) await fetchData()
  }

  async function loadStored(data: BatchElementData): Promise<void> {
    setBatch(createBatchFromElement(data))
    await fetchData(data, AbortSignal.timeout(FETCH_TIMEOUT_MS))
    checkData.value = true
  }

  async function openSourcePage(): Promise<void> {
    const data = createElementData(batch.value)
    if (!data) return
    const path = { ...data.path, openSourcePage: true }
    await fetchData({ ...data, path }, AbortSignal.timeout(FETCH_TIMEOUT_MS))
  }

  function selectAndHighlight(index: number): void {
    selectedColumnIndex.value = index
    const target: BatchColumn | undefined = batch.value.table ?? batch.value.columns[index]
    if (!target || !batch.value.base || isLocked.value) return
    const path = {
      ...target,
      checkType: target.checkType ?? 'visualization',
      matchTypes: [],
      columnIndex: index + 1,
    }
    void picker.highLight({ ...pickOriginFields(target), path })
  }

  function clear(): void {
    setBatch(emptyBatch)
    checkData.value = false
  }

  return {
    batch,
    selectedColumnIndex,
    checkData,
    isLoading,
    isLocked,
    setBatch,
    setColumns,
    newBatch,
    addSimilarData,
    batchTableHead,
    fetchData,
    loadStored,
    openSourcePage,
    selectAndHighlight,
    clear,
  }
}

export type DataBatch = ReturnType<typeof useDataBatch>
