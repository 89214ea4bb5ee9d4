import type { ElementData, ImageData } from '@common/picker-protocol'
import type { ValueItem } from '@/api/console/atoms'
import { defineModal } from '@/ui'
import type { Draft } from '../snapshots'

interface PickModalProps<Data> {
  element: Draft<Data>
  /** Where a new one goes. */
  groupName?: string
  /** Offers to save and pick the next. */
  isContinue?: boolean
}

export interface SavedPick {
  reference: ValueItem
  picksNext: boolean
}

export const elementPickModal = defineModal<PickModalProps<ElementData>, SavedPick>(
  () => import('./ElementPickModal.vue'),
)

export const cvPickModal = defineModal<
  PickModalProps<ImageData> & {
    /** Fills the field only while there is no name. */
    proposedName?: Promise<string>
  },
  SavedPick
>(() => import('./CvPickModal.vue'))
