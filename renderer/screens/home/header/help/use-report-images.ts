import { uploadFile } from '@/api/console/uploads'
import { generateUuid } from '@/foundation/helpers/ids'
import { t } from '@/foundation/i18n/i18n'
import { message, Upload } from '@/ui'
import { onScopeDispose, ref } from 'vue'

const MAX_IMAGES = 3
const MAX_SIZE_MB = 5

interface Attachment {
  uid: string
  name: string
  file: File
  thumbUrl: string
  status?: 'uploading' | 'success' | 'error'
  percent?: number
  /** Error message that the upload list displays for a failed image. */
  response?: string
  storedId?: string
}

async function upload(image: Attachment): Promise<void> {
  Object.assign(image, { status: 'uploading', percent: 0 })
  try {
    image.storedId = await uploadFile(
      { file: image.file },
      { onUploadProgress: ({ progress = 0 }) => (image.percent = Math.round(progress * 100)) },
    )
    image.status = 'success'
  } catch {
    Object.assign(image, { status: 'error', response: t('complaintModal.uploadFailed') })
  }
}

/**
 * Manages the images that the user attaches to a problem report. The images are uploaded only when the report
 * is submitted.
 */
export function useReportImages() {
  const attachments = ref<Attachment[]>([])
  const thumbnails: string[] = []
  onScopeDispose(() => thumbnails.forEach((address) => URL.revokeObjectURL(address)))

  function refusalOf({ type, size }: File): string | undefined {
    if (!type.startsWith('image/')) return t('complaintModal.onlyImageAllowed')
    if (size > MAX_SIZE_MB * 1024 ** 2) return t('complaintModal.fileTooLarge', { size: MAX_SIZE_MB })
    const isFull = attachments.value.length >= MAX_IMAGES
    return isFull ? t('complaintModal.tooManyImages', { count: MAX_IMAGES }) : undefined
  }

  function attach(file: File): string {
    const refusal = refusalOf(file)
    if (refusal) {
      void message.error({ content: refusal, key: refusal })
    } else {
      const thumbUrl = URL.createObjectURL(file)
      thumbnails.push(thumbUrl)
      attachments.value.push({ uid: generateUuid(), name: file.name, file, thumbUrl })
    }
    // With this return value, Ant Design Vue doesn't upload the file and doesn't add it to the displayed
    // list. The code in this file does both.
    return Upload.LIST_IGNORE
  }

  function detach({ uid }: { uid: string }): void {
    attachments.value = attachments.value.filter((image) => image.uid !== uid)
  }

  /**
   * Uploads all images that were not uploaded yet. Resolves to the ids of all images, or to undefined if an
   * upload has failed.
   */
  async function uploadAll(): Promise<string[] | undefined> {
    const isStored = ({ status }: Attachment) => status === 'success'
    await Promise.all(attachments.value.filter((image) => !isStored(image)).map(upload))
    if (!attachments.value.every(isStored)) return undefined
    return attachments.value.flatMap(({ storedId }) => storedId || [])
  }

  return { attachments, attach, detach, uploadAll }
}
