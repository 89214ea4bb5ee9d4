import { checkAutoStart, disableAutoStart, enableAutoStart } from '@/api/engine/auto-start'
import { message } from '@/foundation/page/feedback'
import { t } from '@/foundation/i18n/i18n'
import { sleep } from '@/foundation/helpers/promises'
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { defaultUserSetting, withDefaults, type CommonSetting, type UserSetting } from './user-setting-format'
import { readSettingFile, writeSettingFile } from './user-setting-requests'

type Change = (setting: UserSetting) => Partial<UserSetting>

const RETRY_AFTER = 2000

const withCommon =
  (changed: Partial<CommonSetting>): Change =>
  ({ commonSetting }) => ({ commonSetting: { ...commonSetting, ...changed } })

/** Sends requests one after another, so that an older one never has the last word. */
function createTurns() {
  let last: Promise<unknown> = Promise.resolve()
  return <Answer>(request: () => Promise<Answer>): Promise<Answer> => {
    const answer = last.then(request)
    last = answer.catch(() => undefined)
    return answer
  }
}

/** The user's settings, kept in a file of the engine's work folder. */
export const useUserSetting = defineStore('useUserSetting', () => {
  const useFile = createTurns()
  const useAutoStart = createTurns()

  const userSetting = shallowRef(defaultUserSetting)
  const openLogModalAfterRun = computed(() => !userSetting.value.commonSetting.hideDetailLogWindow)

  /** Those that came before the file was read, to be repeated on what it holds. */
  let earlyChanges: Change[] | undefined = []
  let isFileOutOfReach = false

  function apply(change: Change): void {
    userSetting.value = { ...userSetting.value, ...change(userSetting.value) }
  }

  /** Goes on until it knows what the file holds: a save before that would lose it. */
  async function load(): Promise<void> {
    try {
      userSetting.value = withDefaults(defaultUserSetting, await readSettingFile())
    } catch (error) {
      console.warn('The settings file can not be read yet', error)
      isFileOutOfReach = true
      await sleep(RETRY_AFTER)
      return load()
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

  function save(change: Change): Promise<unknown> {
    apply(change)
    earlyChanges?.push(change)
    if (isFileOutOfReach) void message.warning(t('settingCenter.savedLater'))
    return useFile(() => writeSettingFile(userSetting.value))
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

  const loaded = useFile(load)
  void useAutoStart(() => loaded.then(showAutoStart))

  return { userSetting, openLogModalAfterRun, saveUserSetting, changeCommonConfig }
})
