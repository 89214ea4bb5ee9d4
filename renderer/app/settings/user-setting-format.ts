/** General settings of the client. */
export interface CommonSetting {
  /**
   * Whether the client starts together with the operating system. The engine changes this in the operating
   * system. The settings file only contains the last value that the engine has reported.
   */
  startupSettings: boolean
  /**
   * What happens when the user closes the main window. If true, the window is hidden and the client continues
   * in the tray. If false, the client quits.
   */
  closeMainPage: boolean
  hideLogWindow: boolean
  hideDetailLogWindow: boolean
  autoSave: boolean
  theme: string
}

/** Settings for the videos that are recorded while robots are running. */
export interface VideoForm {
  enable: boolean
  /** Which videos are kept: all, or only those of failed runs. */
  scene: 'always' | 'fail'
  /** How many seconds of a video are kept, counted from the end of the run. 0 keeps the whole video. */
  cutTime: number
  /** Whether videos are deleted after `fileClearTime` days. */
  saveType: boolean
  fileClearTime: number
  filePath: string
}

/** The result of testing the connection to a language model. */
export interface ProbeResult {
  ok: boolean
  latencyMs: number
  testedAt: number
  /** The beginning of the model's answer. */
  sample?: string
  /** Whether the server lists the selected model. Undefined if the list of models couldn't be loaded. */
  modelListed?: boolean
  /** The translation key of the error message, relative to `settingCenter.aiModel`. */
  messageKey?: string
  messageParams?: Record<string, string | number>
}

export interface AiModelConfig {
  enabled: boolean
  baseUrl: string
  normalizedBaseUrl: string
  model: string
  persistApiKey: boolean
  /** The API key, encrypted by the operating system for this user. Older files may contain it unencrypted. */
  apiKey?: string
  lastTest?: ProbeResult
}

export interface UserSetting {
  commonSetting: CommonSetting
  /**
   * The keyboard shortcuts of all commands, by the id of the command. Empty until the user changes a
   * shortcut.
   */
  shortcutConfig: Record<string, { value: string; text: string }>
  videoForm: VideoForm
  msgNotifyForm: object
  /** The language model that the user has set up. */
  aiModelConfig?: Partial<AiModelConfig>
}

export const defaultVideoForm: VideoForm = {
  enable: false,
  scene: 'fail',
  cutTime: 30,
  saveType: true,
  fileClearTime: 7,
  filePath: '',
}

export const defaultUserSetting: UserSetting = {
  commonSetting: {
    startupSettings: false,
    closeMainPage: false,
    hideLogWindow: false,
    hideDetailLogWindow: false,
    autoSave: true,
    theme: 'auto',
  },
  shortcutConfig: {},
  videoForm: defaultVideoForm,
  msgNotifyForm: {},
}

export function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/**
 * Adds default values for the fields that are missing in a stored object, also in nested objects. All stored
 * fields are kept.
 */
export function addMissingDefaults<T extends object>(defaults: T, stored: Partial<T>): T {
  const complete: T = { ...defaults, ...stored }
  for (const key in defaults) {
    const part = defaults[key]
    const own = stored[key]
    if (isObject(part)) complete[key] = isObject(own) ? addMissingDefaults(part, own) : part
  }
  return complete
}
