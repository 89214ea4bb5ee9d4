import { quiet } from '@/api/request'
import { checkAutoStart, disableAutoStart, enableAutoStart } from '@/api/engine/auto-start'
import { ignoreTold } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { guardUnsaved } from '@/foundation/page/unsaved'
import { t } from '@/foundation/i18n/i18n'
import { delay, once } from 'es-toolkit'
import { createTurns } from '@/foundation/helpers/turns'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { mayPass } from '@/foundation/transport/may-pass'
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { defaultUserSetting, withDefaults, type CommonSetting, type UserSetting } from './user-setting-format'
import { readSettingFile, writeSettingFile } from './user-setting-requests'

type Change = (setting: UserSetting) => Partial<UserSetting>

const RETRY_AFTER = 2000
const LONGEST_PAUSE = 60_000
/** So long a page that goes waits for a write: enough to find out that there is no file yet. */
const LAST_WRITE_MS = 12_000

const withCommon =
  (changed: Partial<CommonSetting>): Change =>
  ({ commonSetting }) => ({ commonSetting: { ...commonSetting, ...changed } })

/** The user's settings, kept in a file of the engine's work folder. */
export const useUserSetting = defineStore('useUserSetting', () => {
  const useFile = createTurns()
  const useAutoStart = createTurns()

  const userSetting = shallowRef(defaultUserSetting)
  const openLogModalAfterRun = computed(() => !userSetting.value.commonSetting.hideDetailLogWindow)

  /** Those that came before it was known what the file holds, to be repeated on that. */
  let earlyChanges: Change[] | undefined = []
  let isFileOutOfReach = false
  let nextWrite: ReturnType<typeof setTimeout> | undefined
  let lastWrite: Promise<unknown> | undefined

  function apply(change: Change): void {
    userSetting.value = { ...userSetting.value, ...change(userSetting.value) }
  }

  function changeTo(change: Change): void {
    apply(change)
    earlyChanges?.push(change)
  }

  /** Goes on until the engine has answered: a save before that would lose what the file holds. */
  async function readFile(retries?: number): Promise<void> {
    try {
      const stored = await readSettingFile(retries)
      isFileOutOfReach = false
      if (!stored) return
      userSetting.value = withDefaults(defaultUserSetting, stored)
      earlyChanges?.forEach(apply)
      earlyChanges = undefined
    } catch (error) {
      console.warn('The settings file can not be read yet', error)
      isFileOutOfReach = true
      await delay(RETRY_AFTER)
      return readFile(retries)
    }
  }

  /** The file may have been there all the same: whoever builds on the settings has another look. */
  async function lookAgain(): Promise<void> {
    if (earlyChanges) await readFile(0)
  }

  async function showAutoStart(): Promise<void> {
    changeTo(withCommon({ startupSettings: await checkAutoStart() }))
  }

  async function changeAutoStart(isOn: boolean): Promise<void> {
    const { tips } = await (isOn ? enableAutoStart() : disableAutoStart())
    void message.success(tips)
    await showAutoStart()
  }

  const readFirst = once(() => {
    const isRead = useFile(() => readFile())
    useAutoStart(() => isRead.then(showAutoStart)).catch(ignoreTold)
    return isRead
  })

  /** Ends when the settings are those of the file. */
  async function load(): Promise<void> {
    await readFirst()
    if (earlyChanges) await useFile(lookAgain)
  }

  /** What can't be written now is written later, without a word: the first failure has been shown. */
  async function write(pause = RETRY_AFTER, options?: RequestOptions): Promise<void> {
    clearTimeout(nextWrite)
    try {
      await lookAgain()
      await writeSettingFile(userSetting.value, options)
      earlyChanges = undefined
    } catch (error) {
      if (mayPass(error)) nextWrite = setTimeout(() => writeAgain(Math.min(pause * 2, LONGEST_PAUSE)), pause)
      throw error
    }
  }

  const writeAgain = (pause: number) => void useFile(() => write(pause, quiet)).catch(ignoreTold)

  function save(change: Change): Promise<unknown> {
    // Takes its turn before the write, in a window that has not loaded the settings too.
    void readFirst()
    changeTo(change)
    if (isFileOutOfReach) void message.warning(t('settingCenter.savedLater'))
    return (lastWrite = useFile(() => write()))
  }

  guardUnsaved({
    isDirty: () => false,
    async settle(way) {
      if (way !== 'screen') await Promise.race([Promise.allSettled([lastWrite]), delay(LAST_WRITE_MS)])
      return true
    },
  })

  /** What depends on other settings is given as a function, since the file may not have been read yet. */
  const saveUserSetting = (changed: Partial<UserSetting> | Change) =>
    save(typeof changed === 'function' ? changed : () => changed)

  function changeCommonConfig<Key extends keyof CommonSetting>(
    key: Key,
    value: CommonSetting[Key],
  ): Promise<unknown> {
    return key === 'startupSettings'
      ? useAutoStart(() => changeAutoStart(Boolean(value)))
      : save(withCommon({ [key]: value }))
  }

  return { userSetting, openLogModalAfterRun, load, saveUserSetting, changeCommonConfig }
})
