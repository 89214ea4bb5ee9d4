import { useUserSetting } from '@/app/settings/user-setting'
import type { AiModelConfig, ProbeResult } from '@/app/settings/user-setting-format'
import { t } from '@/foundation/i18n/i18n'
import { utilsManager } from '@/foundation/platform/platform'
import { message } from '@/ui'
import { computedAsync } from '@vueuse/core'
import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { endpointSignature, maskApiKey, normalizeEndpoint, type ProbeTarget } from './endpoint'
import { probeEndpoint } from './probe'

/** Null where the system, or a page without a shell, has no protection to offer. */
const askShell = (channel: 'protect-secret' | 'unprotect-secret', text: string) =>
  utilsManager.invoke(channel, text).catch(() => null)

/** The form of the user's own model endpoint. Only values that have passed a test can be saved. */
export function useAiModelEndpoint() {
  const settings = useUserSetting()
  const form = reactive({ enabled: false, baseUrl: '', model: '', apiKey: '', persistApiKey: false })
  const isLoaded = ref(false)
  const storedKey = ref('')
  /** The same as the file holds it. The system may be unable to open it for a moment. */
  let sealedKey = ''
  const running = shallowRef<AbortController>()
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
  const canProbe = computed(() => endpoint.value.ok && target.value.model !== '' && !running.value)
  /** A pass says nothing about other values; a failure stays while the user mends them. */
  const probeResult = computed(() => (lastTest.value?.ok && !canSave.value ? undefined : lastTest.value))

  async function load(): Promise<void> {
    await settings.load()
    const saved = settings.userSetting.aiModelConfig ?? {}
    const { enabled = false, model = '', persistApiKey = false, apiKey, normalizedBaseUrl = '' } = saved
    if (persistApiKey && apiKey) {
      sealedKey = apiKey
      storedKey.value = (await askShell('unprotect-secret', apiKey)) ?? ''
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
    running.value = new AbortController()
    lastTest.value = undefined
    const result = await probeEndpoint(tested, running.value.signal)
    if (result?.ok) passedSignature.value = await endpointSignature(tested)
    lastTest.value = result
    running.value = undefined
  }

  async function sealKey(): Promise<string | null> {
    // A plain one of an older file is sealed now.
    if (!form.apiKey.trim() && sealedKey !== storedKey.value) return sealedKey
    return target.value.apiKey && askShell('protect-secret', target.value.apiKey)
  }

  async function save(): Promise<void> {
    const { enabled, baseUrl, persistApiKey } = form
    const { endpoint, model, apiKey } = target.value
    if ((await endpointSignature(target.value)) !== passedSignature.value) {
      return void message.warning(t('settingCenter.aiModel.probe.needPassFirst'))
    }
    const protectedKey = persistApiKey ? await sealKey() : ''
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
      sealedKey = protectedKey
      storedKey.value = apiKey
      form.apiKey = ''
    }
    if (protectedKey === null) void message.warning(t('settingCenter.aiModel.keyNotProtected'), 6)
    else void message.success(t('settingCenter.aiModel.saveSuccess'))
  }

  const stopProbe = () => running.value?.abort()
  onScopeDispose(stopProbe)
  void load()

  return {
    form,
    isLoaded,
    endpoint,
    storedKeyMask: computed(() => maskApiKey(storedKey.value)),
    isProbing: computed(() => running.value !== undefined),
    probeResult,
    canProbe,
    canSave,
    probe,
    stopProbe,
    save,
  }
}
