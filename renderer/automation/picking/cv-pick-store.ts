import { CV_PICKER_PATH, type ImageData, type PickSign } from '@common/picker-protocol'
import { defineStore } from 'pinia'
import { ref } from 'vue'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { sendPickerRequestMinimized, parsePickResult } from './minimized-picker-request'
import { isImageData } from './element-data'

/**
 * Lets the user select images on the screen, and checks whether the engine finds an image. If one of the
 * functions fails, it shows an error message and doesn't reject.
 */
export const useCvPickStore = defineStore('cvPickStore', () => {
  const isPicking = ref(false)
  const isChecking = ref(false)

  async function ask(pick_sign: PickSign, image?: ImageData | string) {
    const data = image ? JSON.stringify(image) : ''
    const isBusy = pick_sign === 'VALIDATE' ? isChecking : isPicking
    const reply = await sendPickerRequestMinimized(
      CV_PICKER_PATH,
      { pick_sign, pick_type: 'ELEMENT', data },
      { isBusy },
    )
    if (reply?.key === 'cancel') void message.error(reply.err_msg || t('cvPick.cancelled'))
    if (reply?.key === 'error') void message.error(reply.err_msg || t('rpaPickerUnavailable'))
    return reply?.key === 'success' ? reply : undefined
  }

  async function pick(sign: PickSign, image?: ImageData | string) {
    const reply = await ask(sign, image)
    return reply && parsePickResult(reply, isImageData)
  }

  /**
   * Lets the user select an image on the screen. To select an existing image again, pass the data of this
   * image in `elementData`, as JSON text. This text is encoded as JSON a second time before it is sent,
   * because the engine expects that.
   */
  const startCvPick = (elementData?: string) => pick('START', elementData)
  const pickAnchor = (image: ImageData) => pick('DESIGNATE', image)
  const startCvCheck = async (image: ImageData) => void (await ask('VALIDATE', image))

  return { isPicking, isChecking, startCvPick, pickAnchor, startCvCheck }
})
