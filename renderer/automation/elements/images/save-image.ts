import type { ImageData } from '@common/picker-protocol'
import type { ValueItem } from '@/api/console/atoms'
import { referenceTo } from '../element-groups'
import { recordOf, type Draft } from '../snapshots'
import { useCvStore } from './cv-store'

/** Scripts use an image's name as that of a variable, so it is stored without spaces. */
export async function saveCvItem(draft: Draft<ImageData>, groupName?: string): Promise<ValueItem> {
  const name = draft.name.replaceAll(' ', '')
  const id = await useCvStore().save(await recordOf({ ...draft, name }), groupName)
  return referenceTo({ id, name })
}
