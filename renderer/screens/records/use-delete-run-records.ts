import { useBusy } from '@/foundation/helpers/use-busy'
import { t } from '@/foundation/i18n/i18n'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { message } from '@/ui'
import { ref, type Ref } from 'vue'

/**
 * Returns a function that deletes the records of runs or tasks with the given ids, or the selected records if
 * no ids are given. The function doesn't ask the user for a confirmation.
 */
export function useDeleteRunRecords(
  sendDelete: (ids: string[]) => Promise<string | null>,
  refreshTable: (deletedCount: number) => unknown,
  selectedIds: Ref<string[]> = ref([]),
): (ids?: string[]) => void {
  const { whileBusy } = useBusy()

  async function remove(ids: string[]): Promise<void> {
    if (!ids.length) return void message.warning(t('selectOne'))
    void message.success((await sendDelete(ids)) || t('deleteSuccess'))
    await refreshTable(ids.length)
  }

  return (ids = selectedIds.value) => void whileBusy(() => remove(ids)).catch(rethrowUnlessReported)
}
