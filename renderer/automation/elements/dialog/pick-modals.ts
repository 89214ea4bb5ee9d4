import type { ElementData, ImageData } from '@common/picker-protocol'
import type { ValueItem } from '@/api/console/atoms'
import { defineModal } from '@/ui'
import type { Draft } from '../snapshots'

interface PickModalProps<Data> {
  element: Draft<Data>
  /** The name of the group in which a new element or image is saved. */
  groupName?: string
  /**
   * Whether to show the button "Save and Continue", with which the user can select the next element or image
   * after saving.
   */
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
    /**
     * A name for the image that the server suggests. It is ignored if the user has already entered a name.
     */
    proposedName?: Promise<string>
  },
  SavedPick
>(() => import('./CvPickModal.vue'))
