import type { ValueItem } from '@/api/console/atoms'
import { createImageName } from '@/api/console/elements'
import { t } from '@/foundation/i18n/i18n'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { confirm } from '@/ui'
import { useCvPickStore } from '../../picking/cv-pick-store'
import { isImageData } from '../../picking/element-data'
import { useProcessStore } from '../../project/document/process-store'
import { parseJson } from '@/foundation/helpers/parse-json'
import { cvPickModal } from '../dialog/pick-modals'
import { toImageDraftFields } from '../dialog/repick'
import { useCvStore } from './cv-store'

/**
 * Lets the user select a part of the screen as an image and save it. Resolves to a reference to this image,
 * even if the user then continues with more images.
 */
export async function pickImage(
  options: { groupName?: string; isContinue?: boolean } = {},
): Promise<ValueItem | undefined> {
  const picker = useCvPickStore()
  const process = useProcessStore()
  const isStillOpen = process.createOpenCheck()
  const picked = picker.isPicking ? undefined : await picker.startCvPick()
  if (!picked || !isStillOpen()) return undefined
  const saved = await cvPickModal.open({
    ...options,
    element: { name: '', ...toImageDraftFields(picked) },
    // If the server can't suggest a name, continue without one: the user can type a name.
    proposedName: createImageName({ robotId: process.project.id }).catch(() => ''),
  })
  if (saved?.picksNext) void pickImage(options)
  return saved?.reference
}

/**
 * Opens the editor for a saved image. Resolves to a reference to this image, or to `undefined` if the user
 * has cancelled.
 */
export async function editCvItem(id: string): Promise<ValueItem | undefined> {
  const isStillOpen = useProcessStore().createOpenCheck()
  const detail = await useCvStore().getDetail(id).catch(rethrowUnlessReported)
  if (!detail || !isStillOpen()) return undefined
  const { elementData, ...fields } = detail
  const data = parseJson(elementData)
  return (await cvPickModal.open({ element: { ...fields, data: isImageData(data) ? data : {} } }))?.reference
}

export const delCvItem = (id: string) =>
  confirm({
    title: t('cvPick.deleteImage'),
    content: t('cvPick.deleteImageQuestion'),
    closable: true,
    okButtonProps: { danger: true },
    onOk: () => useCvStore().deleteElement(id),
  })
