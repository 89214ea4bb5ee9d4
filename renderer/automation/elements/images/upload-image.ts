/*
 * Turns a file from the user's disk into an image of the open robot: the file is checked,
 * uploaded, and saved under its own name. The upload happens once, and each attempt to save uses
 * the same picture id, so choosing another name doesn't send the file again. A refused file only
 * shows a message, whereas a failed upload, or a failed save other than a name conflict, rejects.
 */
import type { ImageData } from '@common/picker-protocol'
import { IMAGE_NAME_TAKEN } from '@/api/console/elements'
import { uploadFile } from '@/api/console/uploads'
import { getFileExtension, getFileNameWithoutExt } from '@/foundation/helpers/files'
import { t } from '@/foundation/i18n/i18n'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { RequestError } from '@/foundation/transport/request-error'
import { namePrompt } from '@/ui'
import { useProcessStore } from '../../project/document/process-store'
import { noSnapshots } from '../snapshots'
import { saveCvItem } from './save-image'

const EXTENSIONS = ['.jpg', '.jpeg', '.png']
const MAX_MEGABYTES = 10

/**
 * Returns the message for the first check that fails, or undefined if the file is acceptable. With
 * a limit of 10, a file of 10,485,760 bytes is refused and one of 10,485,759 bytes passes.
 */
function refusalOf({ name, size }: File): string | undefined {
  if (size >= MAX_MEGABYTES * 1024 * 1024) return t('cvPick.imageSizeLimit', { size: MAX_MEGABYTES })
  // Lower case lets "Logo.PNG" through. The entries of `EXTENSIONS` include the dot, so the
  // extension has to include it, too.
  if (!EXTENSIONS.includes(getFileExtension(name).toLowerCase())) return t('cvPick.uploadFormatTip')
  return getFileNameWithoutExt(name).trim() ? undefined : t('enterImageName')
}

const uploadedData = (): ImageData => ({
  version: '',
  type: 'cv',
  app: '',
  path: '',
  img: noSnapshots,
  pos: { self_x: '', self_y: '', parent_x: '', parent_y: '' },
  sr: { screen_w: screen.width, screen_h: screen.height },
  picker_type: 'ELEMENT',
})

/**
 * Uploads an image file, and saves it as an image that the robot can look for on the screen. The image gets
 * the name of the file. If this name is already used, the user is asked for another one.
 */
export async function uploadImage(file: File, groupName?: string): Promise<void> {
  const refusal = refusalOf(file)
  if (refusal) return void message.error(refusal)
  // Must be created before the upload is awaited, because the check is about the robot that was
  // open at the start.
  const isStillOpen = useProcessStore().createOpenCheck()
  const imageId = await uploadFile({ file })

  // Runs first with the name of the file, and again from the prompt with the name that the user
  // enters. If the check fails, it ends silently: nothing is saved and no success is shown.
  async function save(name: string): Promise<void> {
    if (!isStillOpen()) return
    await saveCvItem({ name, imageId, parentImageId: '', data: uploadedData() }, groupName)
    void message.success(t('cvPick.uploadSuccess'))
  }

  const name = getFileNameWithoutExt(file.name)
  try {
    await save(name)
  } catch (error) {
    // Another name only helps against a name conflict, so all other errors go on to the caller.
    if (!(error instanceof RequestError) || error.code !== IMAGE_NAME_TAKEN) throw error
    await namePrompt.open({
      title: t('imageName'),
      record: { new: `image ${name} of ${useProcessStore().project.id}` },
      label: t('name'),
      placeholder: t('enterImageName'),
      warning: t('cvPick.renameDuplicateTip'),
      width: 500,
      okText: t('confirm'),
      name,
      save,
    })
  }
}

export function chooseAndUploadImage(groupName?: string): void {
  // `join()` gives ".jpg,.jpeg,.png". Browsers treat `accept` as a hint and may let the user
  // choose other files, so `refusalOf` still has to check the extension.
  const input = Object.assign(document.createElement('input'), { type: 'file', accept: EXTENSIONS.join() })
  input.onchange = () =>
    input.files?.[0] && uploadImage(input.files[0], groupName).catch(rethrowUnlessReported)
  input.click()
}
