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
 * Encrypts or decrypts a text with the help of the shell. Resolves to null if this is not possible on this
 * computer.
 */
const convertInShell = (channel: 'protect-secret' | 'unprotect-secret', text: string) =>
  utilsManager.invoke(channel, text).catch(() => null)

/**
 * Manages the form for the user's own language model server. The values can be saved only after a successful
 * connection test.
 */
export function useAiModelEndpoint() {
  const settings = useUserSetting()
  const form = reactive({ enabled: false, baseUrl: '', model: '', apiKey: '', persistApiKey: false })
  const isLoaded = ref(false)
  const storedKey = ref('')
  /**
   * The stored API key in its encrypted form. It is kept, because the system may temporarily be unable to
   * decrypt it.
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
   * The displayed test result. A success is hidden when the user changes the tested values. An error stays
   * visible while the user corrects the values.
   */
  const probeResult = computed(() => (lastTest.value?.ok && !canSave.value ? undefined : lastTest.value))

  async function load(): Promise<void> {
    await settings.load()
    const saved = settings.userSetting.aiModelConfig ?? {}
    const { enabled = false, model = '', persistApiKey = false, apiKey, normalizedBaseUrl = '' } = saved
    if (persistApiKey && apiKey) {
      encryptedKey = apiKey
      storedKey.value = (await convertInShell('unprotect-secret', apiKey)) ?? ''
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
    // Reuse the encrypted key if the user has not typed a new one. In an old settings file, the key is stored
    // as plain text. Both values are equal then, and the key has to be encrypted now.
    if (!form.apiKey.trim() && encryptedKey !== storedKey.value) return encryptedKey
    return target.value.apiKey && convertInShell('protect-secret', target.value.apiKey)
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
