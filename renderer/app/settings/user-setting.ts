import { quiet } from '@/api/request'
import { checkAutoStart, disableAutoStart, enableAutoStart } from '@/api/engine/auto-start'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { registerUnsavedWork } from '@/foundation/page/unsaved-work'
import { t } from '@/foundation/i18n/i18n'
import { delay, once } from 'es-toolkit'
import { createRequestQueue } from '@/foundation/helpers/request-queue'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { isTemporaryFailure } from '@/foundation/transport/temporary-failure'
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import {
  defaultUserSetting,
  addMissingDefaults,
  type CommonSetting,
  type UserSetting,
} from './user-setting-format'
import { readSettingFile, writeSettingFile } from './user-setting-requests'

type Change = (setting: UserSetting) => Partial<UserSetting>

const RETRY_PAUSE_MS = 2000
const MAX_PAUSE_MS = 60_000
/**
 * Maximum time in milliseconds that a page waits for a pending save before it closes. The first save can take
 * ten seconds, because the client first makes sure that there is no settings file yet.
 */
const CLOSE_TIMEOUT_MS = 12_000

const createCommonChange =
  (changed: Partial<CommonSetting>): Change =>
  ({ commonSetting }) => ({ commonSetting: { ...commonSetting, ...changed } })

/** The user's settings. They are stored in a file in the engine's work folder. */
export const useUserSetting = defineStore('useUserSetting', () => {
  const queueFileAccess = createRequestQueue()
  const queueAutoStartRequest = createRequestQueue()

  const userSetting = shallowRef(defaultUserSetting)
  const openLogModalAfterRun = computed(() => !userSetting.value.commonSetting.hideDetailLogWindow)

  /**
   * Changes that the user has made before the settings file was read. They are repeated after reading the
   * file, which replaces all settings. Undefined once the content of the file is known.
   */
  let earlyChanges: Change[] | undefined = []
  let isFileUnavailable = false
  let retryTimer: ReturnType<typeof setTimeout> | undefined
  let pendingSave: Promise<unknown> | undefined

  function apply(change: Change): void {
    userSetting.value = { ...userSetting.value, ...change(userSetting.value) }
  }

  function applyAndRemember(change: Change): void {
    apply(change)
    earlyChanges?.push(change)
  }

  /**
   * Reads the settings file, and tries again until the engine has responded. The settings must not be saved
   * before that, because the default values would overwrite the stored ones.
   */
  async function readFile(retries?: number): Promise<void> {
    try {
      const stored = await readSettingFile(retries)
      isFileUnavailable = false
      if (!stored) return
      userSetting.value = addMissingDefaults(defaultUserSetting, stored)
      earlyChanges?.forEach(apply)
      earlyChanges = undefined
    } catch (error) {
      console.warn('The settings file can not be read yet', error)
      isFileUnavailable = true
      await delay(RETRY_PAUSE_MS)
      return readFile(retries)
    }
  }

  /**
   * Tries once more to read the settings file if it seemed to be missing, because the engine sometimes
   * refuses to read an existing file. Called before the settings are used or saved.
   */
  async function readFileAgain(): Promise<void> {
    if (earlyChanges) await readFile(0)
  }

  async function loadAutoStart(): Promise<void> {
    applyAndRemember(createCommonChange({ startupSettings: await checkAutoStart() }))
  }

  async function changeAutoStart(isOn: boolean): Promise<void> {
    const response = await (isOn ? enableAutoStart() : disableAutoStart())
    if (response?.tips) void message.success(response.tips)
    await loadAutoStart()
  }

  const readFileOnce = once(() => {
    const isRead = queueFileAccess(() => readFile())
    queueAutoStartRequest(() => isRead.then(loadAutoStart)).catch(rethrowUnlessReported)
    return isRead
  })

  /** Resolves when the settings have been loaded from the file. */
  async function load(): Promise<void> {
    await readFileOnce()
    if (earlyChanges) await queueFileAccess(readFileAgain)
  }

  /**
   * Saves the settings. After a temporary failure, saves them again later. The later attempts show no error
   * messages, because the user has already seen the first one.
   */
  async function write(pause = RETRY_PAUSE_MS, options?: RequestOptions): Promise<void> {
    clearTimeout(retryTimer)
    try {
      await readFileAgain()
      await writeSettingFile(userSetting.value, options)
      earlyChanges = undefined
    } catch (error) {
      if (isTemporaryFailure(error)) {
        retryTimer = setTimeout(() => retryWrite(Math.min(pause * 2, MAX_PAUSE_MS)), pause)
      }
      throw error
    }
  }

  const retryWrite = (pause: number) =>
    void queueFileAccess(() => write(pause, quiet)).catch(rethrowUnlessReported)

  function save(change: Change): Promise<unknown> {
    // Start to read the settings file if this window hasn't read it yet. The save below then waits until the
    // file was read.
    void readFileOnce()
    applyAndRemember(change)
    if (isFileUnavailable) void message.warning(t('settingCenter.savedLater'))
    return (pendingSave = queueFileAccess(() => write()))
  }

  registerUnsavedWork({
    isDirty: () => false,
    async saveOrAsk(exit) {
      if (exit !== 'screen') await Promise.race([Promise.allSettled([pendingSave]), delay(CLOSE_TIMEOUT_MS)])
      return true
    },
  })

  /**
   * Changes settings and saves them. If new values depend on the current ones, pass a function. It may be
   * called twice: immediately, and again when the stored settings have been loaded.
   */
  const saveUserSetting = (changed: Partial<UserSetting> | Change) =>
    save(typeof changed === 'function' ? changed : () => changed)

  function changeCommonConfig<Key extends keyof CommonSetting>(
    key: Key,
    value: CommonSetting[Key],
  ): Promise<unknown> {
    return key === 'startupSettings'
      ? queueAutoStartRequest(() => changeAutoStart(Boolean(value)))
      : save(createCommonChange({ [key]: value }))
  }

  return { userSetting, openLogModalAfterRun, load, saveUserSetting, changeCommonConfig }
})
