import type { ImageData } from '@common/picker-protocol'
import type { ValueItem } from '@/api/console/atoms'
import { createElementReference } from '../element-groups'
import { createElementRecord, type Draft } from '../snapshots'
import { useCvStore } from './cv-store'

/** Saves an image. Spaces are removed from its name, because Python scripts use the name as a variable. */
export async function saveCvItem(draft: Draft<ImageData>, groupName?: string): Promise<ValueItem> {
  const name = draft.name.replaceAll(' ', '')
  const record = await createElementRecord({ ...draft, name })
  // Send no URLs, because the server creates them from the ids of the pictures.
  const id = await useCvStore().save({ ...record, imageUrl: '', parentImageUrl: '' }, groupName)
  return createElementReference({ id, name })
}
