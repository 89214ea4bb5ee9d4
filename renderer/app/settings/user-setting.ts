import { quiet } from '@/api/request'
import { checkAutoStart, disableAutoStart, enableAutoStart } from '@/api/engine/auto-start'
import { ignoreTold } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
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

const withCommon =
  (changed: Partial<CommonSetting>): Change =>
  ({ commonSetting }) => ({ commonSetting: { ...commonSetting, ...changed } })

/** The user's settings, kept in a file of the engine's work folder. */
export const useUserSetting = defineStore('useUserSetting', () => {
  const useFile = createTurns()
  const useAutoStart = createTurns()

  const userSetting = shallowRef(defaultUserSetting)
  const openLogModalAfterRun = computed(() => !userSetting.value.commonSetting.hideDetailLogWindow)

  /** Those that came before the file was read, to be repeated on what it holds. */
  let earlyChanges: Change[] | undefined = []
  let isFileOutOfReach = false
  let nextWrite: ReturnType<typeof setTimeout> | undefined

  function apply(change: Change): void {
    userSetting.value = { ...userSetting.value, ...change(userSetting.value) }
  }

  /** Goes on until it knows what the file holds: a save before that would lose it. */
  async function readFile(): Promise<void> {
    try {
      userSetting.value = withDefaults(defaultUserSetting, await readSettingFile())
    } catch (error) {
      console.warn('The settings file can not be read yet', error)
      isFileOutOfReach = true
      await delay(RETRY_AFTER)
      return readFile()
    }
    isFileOutOfReach = false
    earlyChanges?.forEach(apply)
    earlyChanges = undefined
  }

  async function showAutoStart(): Promise<void> {
    apply(withCommon({ startupSettings: await checkAutoStart() }))
  }

  async function changeAutoStart(isOn: boolean): Promise<void> {
    const { tips } = await (isOn ? enableAutoStart() : disableAutoStart())
    void message.success(tips)
    await showAutoStart()
  }

  /** Ends when the file has been read. */
  const load = once(() => {
    const loaded = useFile(readFile)
    useAutoStart(() => loaded.then(showAutoStart)).catch(ignoreTold)
    return loaded
  })

  /** What can't be written now is written later, without a word: the first failure has been shown. */
  async function write(pause = RETRY_AFTER, options?: RequestOptions): Promise<void> {
    clearTimeout(nextWrite)
    try {
      await writeSettingFile(userSetting.value, options)
    } catch (error) {
      if (mayPass(error)) nextWrite = setTimeout(() => writeAgain(Math.min(pause * 2, LONGEST_PAUSE)), pause)
      throw error
    }
  }

  const writeAgain = (pause: number) => void useFile(() => write(pause, quiet)).catch(ignoreTold)

  function save(change: Change): Promise<unknown> {
    // Takes its turn before the write, in a window that has not loaded the settings too.
    void load()
    apply(change)
    earlyChanges?.push(change)
    if (isFileOutOfReach) void message.warning(t('settingCenter.savedLater'))
    return useFile(() => write())
  }

  const saveUserSetting = (changed: Partial<UserSetting>) => save(() => changed)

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
