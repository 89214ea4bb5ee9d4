import type { BatchColumn, BatchElementData, BatchPickPath } from '@common/batch-protocol'
import { omit } from 'es-toolkit'
import { until } from '@vueuse/core'
import { computed, ref, shallowRef } from 'vue'
import { abortPickers } from '@/automation/picking/picker-connection'
import { usePickStore } from '@/automation/picking/pick-store'
import { t } from '@/foundation/i18n/i18n'
import { confirm, message } from '@/ui'
import {
  elementDataOf,
  emptyBatch,
  isReadTogether,
  originOf,
  storedBatch,
  withFetched,
  withHeaders,
  withSimilarColumn,
  withTableColumn,
  withWholeTable,
  type Batch,
  type Place,
} from './batch'
import { useBatchPickStore } from './batch-pick-store'

/** For the data of a stored element, whose page may not be open at all. */
const PATIENCE = 10_000

/** So long the next pick waits for the picker to close the connection of the last one, before it is cut off. */
const CLOSING_TIME = 200

const wantsWholeTable = () =>
  confirm({
    title: t('presentation'),
    content: t('dataBatch.tableGetConfirm'),
    okText: t('dataBatch.wholeTable'),
    cancelText: t('dataBatch.singleColumn'),
  })

/** The batch in the window, and all that is done to it by way of the picker. */
export function useDataBatch() {
  const [picker, checker] = [useBatchPickStore(), usePickStore()]
  const batch = shallowRef(emptyBatch)
  const selectedColumnIndex = ref(-1)
  /** An empty preview may mean that the source page isn't open. */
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

  async function batchWith(
    answer: BatchElementData<BatchPickPath>,
    place?: Place,
  ): Promise<Batch | undefined> {
    if (answer.path.isTable) {
      return (await wantsWholeTable()) ? withWholeTable(batch.value, answer) : withTableColumn(answer)
    }
    if (answer.path.produceType !== 'similar' || !answer.path.values?.length) return undefined
    const next = withSimilarColumn(batch.value, answer, place)
    if (!next) void message.warning(t('dataBatch.noSupportTwoPage'))
    return next
  }

  /** After a column the next pick starts by itself, until the user gives one up. */
  async function pickColumns(payload: object, place?: Place): Promise<void> {
    const answer = await pickOnWeb(payload)
    if (!answer || Array.isArray(answer.path)) return
    const next = await batchWith({ ...answer, path: answer.path }, place)
    if (next?.type !== 'similar') return next && setBatch(next)
    await until(() => picker.isPicking).toBe(false, { timeout: CLOSING_TIME })
    if (picker.isPicking) abortPickers()
    await setColumns(next)
    await newBatch()
  }

  const newBatch = (place?: Place) => {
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
    await pickColumns({ ...originOf(column), path }, { index })
  }

  async function batchTableHead(): Promise<void> {
    const answer = await pickOnWeb({ path: { batchType: 'head' } })
    if (Array.isArray(answer?.path)) setBatch(withHeaders(batch.value, answer.path))
  }

  async function fetchData(data = elementDataOf(batch.value), timeLimit?: AbortSignal): Promise<void> {
    const fetched = data && (await picker.getBatchData(data, timeLimit))
    if (fetched) setBatch(withFetched(batch.value, fetched))
  }

  /** For a column that has come or gone: only the engine knows which rows the others have then. */
  async function setColumns(next: Batch): Promise<void> {
    const former = batch.value
    setBatch(next)
    if ([former, next].some(isReadTogether)) await fetchData()
  }

  async function loadStored(data: BatchElementData): Promise<void> {
    setBatch(storedBatch(data))
    await fetchData(data, AbortSignal.timeout(PATIENCE))
    checkData.value = true
  }

  async function openSourcePage(): Promise<void> {
    const data = elementDataOf(batch.value)
    if (!data) return
    const path = { ...data.path, openSourcePage: true }
    await fetchData({ ...data, path }, AbortSignal.timeout(PATIENCE))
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
    void picker.highLight({ ...originOf(target), path })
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
