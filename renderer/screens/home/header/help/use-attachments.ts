import { uploadFile } from '@/api/console/uploads'
import { generateUuid } from '@/foundation/helpers/ids'
import { t } from '@/foundation/i18n/i18n'
import { message, Upload } from '@/ui'
import { onScopeDispose, ref } from 'vue'

const MOST_IMAGES = 3
const LARGEST_MB = 5

interface Attachment {
  uid: string
  name: string
  file: File
  thumbUrl: string
  status?: 'uploading' | 'success' | 'error'
  percent?: number
  /** What the kit's list says about a failed one. */
  response?: string
  storedId?: string
}

async function send(image: Attachment): Promise<void> {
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

/** The pictures of a report. They stay on this machine until it is submitted. */
export function useAttachments() {
  const attachments = ref<Attachment[]>([])
  const thumbnails: string[] = []
  onScopeDispose(() => thumbnails.forEach((address) => URL.revokeObjectURL(address)))

  function refusalOf({ type, size }: File): string | undefined {
    if (!type.startsWith('image/')) return t('complaintModal.onlyImageAllowed')
    if (size > LARGEST_MB * 1024 ** 2) return t('complaintModal.fileTooLarge', { size: LARGEST_MB })
    const isFull = attachments.value.length >= MOST_IMAGES
    return isFull ? t('complaintModal.tooManyImages', { count: MOST_IMAGES }) : undefined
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
    // The kit is to show the list, and neither add to it nor send.
    return Upload.LIST_IGNORE
  }

  function detach({ uid }: { uid: string }): void {
    attachments.value = attachments.value.filter((image) => image.uid !== uid)
  }

  /** Sends those that are not stored yet. Answers the ids of all, or nothing when one has failed. */
  async function uploadAll(): Promise<string[] | undefined> {
    const isStored = ({ status }: Attachment) => status === 'success'
    await Promise.all(attachments.value.filter((image) => !isStored(image)).map(send))
    if (!attachments.value.every(isStored)) return undefined
    return attachments.value.flatMap(({ storedId }) => storedId || [])
  }

  return { attachments, attach, detach, uploadAll }
}
