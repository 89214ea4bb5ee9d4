import { useBusy } from '@/foundation/helpers/use-busy'
import { t } from '@/foundation/i18n/i18n'
import { ignoreReportedFailure } from '@/foundation/page/failures'
import { message } from '@/ui'
import { ref, type Ref } from 'vue'

/**
 * Returns a function that deletes records without asking the user. The function takes the ids of the records.
 * Without ids, it deletes the selected records.
 */
export function useBatchDelete(
  send: (ids: string[]) => Promise<string | null>,
  refresh: (deletedCount: number) => unknown,
  selected: Ref<string[]> = ref([]),
) {
  const { whileBusy } = useBusy()

  async function remove(ids: string[]): Promise<void> {
    if (!ids.length) return void message.warning(t('selectOne'))
    void message.success((await send(ids)) || t('deleteSuccess'))
    await refresh(ids.length)
  }

  return (ids = selected.value) => void whileBusy(() => remove(ids)).catch(ignoreReportedFailure)
}
