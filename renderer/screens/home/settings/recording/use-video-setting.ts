import { useUserSetting } from '@/app/settings/user-setting'
import { defaultVideoForm, type VideoForm } from '@/app/settings/user-setting-format'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { utilsManager } from '@/foundation/platform/platform'
import { message } from '@/ui'
import { debounce } from 'es-toolkit'
import { onScopeDispose, reactive, ref, watch } from 'vue'

const SAVE_DELAY = 500

/**
 * Manages the settings for the videos that are recorded while robots are running. Changes are saved
 * automatically after a short delay.
 */
export function useVideoSetting() {
  const settings = useUserSetting()
  const videoForm = reactive<VideoForm>({ ...defaultVideoForm })
  const isLoaded = ref(false)

  const save = debounce(() => {
    if (!videoForm.fileClearTime) {
      void message.warning(t('settingCenter.runRecord.clearTimeRequired'))
      videoForm.fileClearTime = defaultVideoForm.fileClearTime
      save.cancel()
    }
    // Ignore a failed request, because the HTTP client has already shown the error.
    settings.saveUserSetting({ videoForm: { ...videoForm } }).catch(rethrowUnlessReported)
  }, SAVE_DELAY)
  watch(videoForm, () => isLoaded.value && save(), { flush: 'sync' })
  onPageEvent('store-typed-text', save.flush)
  onScopeDispose(save.flush)

  async function load(): Promise<void> {
    await settings.load()
    Object.assign(videoForm, settings.userSetting.videoForm)
    isLoaded.value = true
    const folder = await utilsManager.pathJoin([await utilsManager.getUserPath(), 'logs', 'recording'])
    videoForm.filePath ||= folder
  }
  void load()

  async function chooseFolder(): Promise<void> {
    const [folder] = await utilsManager.showDialog({ file_type: 'folder' })
    if (folder) videoForm.filePath = folder
  }

  return { videoForm, isLoaded, chooseFolder }
}
