import type { ElementData, ImageData } from '@common/picker-protocol'
import { useCvPickStore } from '../../picking/cv-pick-store'
import { usePickStore } from '../../picking/pick-store'
import { getPickedPictures, noSnapshots, type Draft } from '../snapshots'

/**
 * Lets the user select an element on the screen again. Resolves to the element with new pictures and new
 * data. Resolves to `undefined` if the user has cancelled or the selection has failed, and to `null` if the
 * connection to the engine was lost.
 */
export async function repick(draft: Draft<ElementData>): Promise<Draft<ElementData> | null | undefined> {
  const { picker_type } = draft.data
  const picked = await usePickStore().startPick(picker_type === 'SIMILAR' ? 'ELEMENT' : picker_type)
  return picked && { ...draft, ...getPickedPictures(picked), data: { ...picked, img: noSnapshots } }
}

export const toImageDraftFields = (picked: ImageData) => ({
  ...getPickedPictures(picked),
  data: { ...picked, img: noSnapshots, defaultAnchor: true },
})

export async function repickImage(draft: Draft<ImageData>): Promise<Draft<ImageData> | undefined> {
  const picked = await useCvPickStore().startCvPick(JSON.stringify(draft.data))
  return picked && { ...draft, ...toImageDraftFields(picked) }
}

/**
 * Sets the anchor of an image: a second image near it, by which robots distinguish the image from others that
 * look the same. The picture and the position of the image itself don't change.
 */
export function replaceAnchorImage(draft: Draft<ImageData>, pickedAnchor: ImageData): Draft<ImageData> {
  const { parentImageUrl, parentImageId, data } = toImageDraftFields(pickedAnchor)
  const pos = { ...pickedAnchor.pos, self_x: draft.data.pos?.self_x, self_y: draft.data.pos?.self_y }
  return { ...draft, parentImageUrl, parentImageId, data: { ...data, pos, defaultAnchor: false } }
}
