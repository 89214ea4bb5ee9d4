import { useUserSetting } from '@/app/settings/user-setting'
import type { AiModelConfig, ProbeResult } from '@/app/settings/user-setting-format'
import { t } from '@/foundation/i18n/i18n'
import { utilsManager } from '@/foundation/platform/platform'
import { message } from '@/ui'
import { computedAsync } from '@vueuse/core'
import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { endpointSignature, maskApiKey, normalizeEndpoint, type ProbeTarget } from './endpoint'
import { probeEndpoint } from './probe'

/**
 * Encrypts or decrypts a text in Electron's main process. Resolves to null if this isn't possible on this
 * computer.
 */
const convertInMainProcess = (channel: 'protect-secret' | 'unprotect-secret', text: string) =>
  utilsManager.invoke(channel, text).catch(() => null)

/**
 * Manages the form in which the user sets up a language model. The settings can be saved only after a
 * successful connection test.
 */
export function useAiModelEndpoint() {
  const settings = useUserSetting()
  const form = reactive({ enabled: false, baseUrl: '', model: '', apiKey: '', persistApiKey: false })
  const isLoaded = ref(false)
  const storedKey = ref('')
  /**
   * The stored API key, still encrypted. It is needed to save the form without losing the key, even if the
   * operating system can't decrypt the key at the moment.
   */
  let encryptedKey = ''
  const probeInProgress = shallowRef<AbortController>()
  const lastTest = shallowRef<ProbeResult>()
  const passedSignature = ref('')

  const endpoint = computed(() => normalizeEndpoint(form.baseUrl))
  const target = computed<ProbeTarget>(() => ({
    endpoint: endpoint.value,
    model: form.model.trim(),
    apiKey: form.apiKey.trim() || storedKey.value,
  }))
  const signature = computedAsync(() => endpointSignature(target.value))
  const canSave = computed(() => signature.value === passedSignature.value)
  const canProbe = computed(() => endpoint.value.ok && target.value.model !== '' && !probeInProgress.value)
  /**
   * The displayed result of the last connection test. A success is hidden when the user changes the tested
   * settings. An error stays visible while the user corrects the settings.
   */
  const probeResult = computed(() => (lastTest.value?.ok && !canSave.value ? undefined : lastTest.value))

  async function load(): Promise<void> {
    await settings.load()
    const saved = settings.userSetting.aiModelConfig ?? {}
    const { enabled = false, model = '', persistApiKey = false, apiKey, normalizedBaseUrl = '' } = saved
    if (persistApiKey && apiKey) {
      encryptedKey = apiKey
      storedKey.value = (await convertInMainProcess('unprotect-secret', apiKey)) ?? ''
    }
    Object.assign(form, { enabled, model, persistApiKey, baseUrl: saved.baseUrl || normalizedBaseUrl })
    if (saved.lastTest?.ok && model && endpoint.value.ok && normalizedBaseUrl === endpoint.value.root) {
      passedSignature.value = await endpointSignature(target.value)
      lastTest.value = saved.lastTest
    }
    isLoaded.value = true
  }

  async function probe(): Promise<void> {
    if (!canProbe.value) return
    const tested = target.value
    probeInProgress.value = new AbortController()
    lastTest.value = undefined
    const result = await probeEndpoint(tested, probeInProgress.value.signal)
    if (result?.ok) passedSignature.value = await endpointSignature(tested)
    lastTest.value = result
    probeInProgress.value = undefined
  }

  async function encryptKey(): Promise<string | null> {
    // If the user hasn't typed a new key, reuse the stored key, which is already encrypted. But an old
    // settings file may contain the key as plain text. In this case, `encryptedKey` equals `storedKey`, and
    // the key has to be encrypted now.
    if (!form.apiKey.trim() && encryptedKey !== storedKey.value) return encryptedKey
    return target.value.apiKey && convertInMainProcess('protect-secret', target.value.apiKey)
  }

  async function save(): Promise<void> {
    const { enabled, baseUrl, persistApiKey } = form
    const { endpoint, model, apiKey } = target.value
    if ((await endpointSignature(target.value)) !== passedSignature.value) {
      return void message.warning(t('settingCenter.aiModel.probe.needPassFirst'))
    }
    const protectedKey = persistApiKey ? await encryptKey() : ''
    const aiModelConfig: AiModelConfig = {
      enabled,
      baseUrl: baseUrl.trim(),
      normalizedBaseUrl: endpoint.root,
      model,
      persistApiKey: persistApiKey && protectedKey !== null,
      apiKey: protectedKey || undefined,
      lastTest: lastTest.value,
    }
    await settings.saveUserSetting({ aiModelConfig })
    form.persistApiKey = aiModelConfig.persistApiKey
    if (protectedKey) {
      encryptedKey = protectedKey
      storedKey.value = apiKey
      form.apiKey = ''
    }
    if (protectedKey === null) void message.warning(t('settingCenter.aiModel.keyNotProtected'), 6)
    else void message.success(t('settingCenter.aiModel.saveSuccess'))
  }

  const stopProbe = () => probeInProgress.value?.abort()
  onScopeDispose(stopProbe)
  void load()

  return {
    form,
    isLoaded,
    endpoint,
    storedKeyMask: computed(() => maskApiKey(storedKey.value)),
    isProbing: computed(() => probeInProgress.value !== undefined),
    probeResult,
    canProbe,
    canSave,
    probe,
    stopProbe,
    save,
  }
}
