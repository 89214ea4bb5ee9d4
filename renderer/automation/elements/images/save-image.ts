import type { ImageData } from '@common/picker-protocol'
import type { ValueItem } from '@/api/console/atoms'
import { referenceTo } from '../element-groups'
import { recordOf, type Draft } from '../snapshots'
import { useCvStore } from './cv-store'

/** Scripts use an image's name as that of a variable, so it is stored without spaces. */
export async function saveCvItem(draft: Draft<ImageData>, groupName?: string): Promise<ValueItem> {
  const name = draft.name.replaceAll(' ', '')
  const record = await recordOf({ ...draft, name })
  // The service makes the addresses from the ids.
  const id = await useCvStore().save({ ...record, imageUrl: '', parentImageUrl: '' }, groupName)
  return referenceTo({ id, name })
}
