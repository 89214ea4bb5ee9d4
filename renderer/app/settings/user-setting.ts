import { quiet } from '@/api/request'
import { checkAutoStart, disableAutoStart, enableAutoStart } from '@/api/engine/auto-start'
import { ignoreReportedFailure } from '@/foundation/page/failures'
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
 * How long a page waits for a pending save before it closes, in milliseconds. This is enough to find out that
 * the settings file doesn't exist yet.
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
   * The changes that were made before the settings file was read. They are applied to the stored settings
   * again after reading. Undefined once the content of the file is known.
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
   * Reads the settings file, and tries again until the engine has responded. If the settings were saved
   * earlier, they would overwrite the stored ones.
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
   * The engine may have refused to read the file although it exists. Therefore try to read it once more
   * before the settings are used or saved.
   */
  async function readFileAgain(): Promise<void> {
    if (earlyChanges) await readFile(0)
  }

  async function loadAutoStart(): Promise<void> {
    applyAndRemember(createCommonChange({ startupSettings: await checkAutoStart() }))
  }

  async function changeAutoStart(isOn: boolean): Promise<void> {
    const { tips } = await (isOn ? enableAutoStart() : disableAutoStart())
    void message.success(tips)
    await loadAutoStart()
  }

  const readFileOnce = once(() => {
    const isRead = queueFileAccess(() => readFile())
    queueAutoStartRequest(() => isRead.then(loadAutoStart)).catch(ignoreReportedFailure)
    return isRead
  })

  /** Resolves when the settings have been loaded from the file. */
  async function load(): Promise<void> {
    await readFileOnce()
    if (earlyChanges) await queueFileAccess(readFileAgain)
  }

  /**
   * Saves the settings. If this fails, it is repeated later without further error messages, because the user
   * has already seen the first one.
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
    void queueFileAccess(() => write(pause, quiet)).catch(ignoreReportedFailure)

  function save(change: Change): Promise<unknown> {
    // This window may not have loaded the settings yet. Start reading the file now, so that the save below
    // waits for it.
    void readFileOnce()
    applyAndRemember(change)
    if (isFileUnavailable) void message.warning(t('settingCenter.savedLater'))
    return (pendingSave = queueFileAccess(() => write()))
  }

  registerUnsavedWork({
    isDirty: () => false,
    async saveOrAsk(way) {
      if (way !== 'screen') await Promise.race([Promise.allSettled([pendingSave]), delay(CLOSE_TIMEOUT_MS)])
      return true
    },
  })

  /**
   * Changes settings and saves them. If a new value depends on the current settings, pass a function. It is
   * called again if the settings are loaded from the file only afterwards.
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
