/** The general switches. */
export interface CommonSetting {
  /** Start with the system. The engine decides; the file mirrors its last answer. */
  startupSettings: boolean
  /** Closing the main window: true hides it to the tray, false ends the client. */
  closeMainPage: boolean
  hideLogWindow: boolean
  hideDetailLogWindow: boolean
  autoSave: boolean
  theme: string
}

/** The screen recording of runs. */
export interface VideoForm {
  enable: boolean
  /** Which recordings are kept. */
  scene: 'always' | 'fail'
  /** Seconds kept from the end of the run; 0 keeps the whole run. */
  cutTime: number
  /** True: a recording is deleted after `fileClearTime` days. */
  saveType: boolean
  fileClearTime: number
  filePath: string
}

/** The outcome of one test of a model endpoint. */
export interface ProbeResult {
  ok: boolean
  latencyMs: number
  testedAt: number
  /** The beginning of the model's reply. */
  sample?: string
  /** Missing when the endpoint's list of models could not be read. */
  modelListed?: boolean
  /** Why it has failed: a text below `settingCenter.aiModel`. */
  messageKey?: string
  messageParams?: Record<string, string | number>
}

export interface AiModelConfig {
  enabled: boolean
  baseUrl: string
  normalizedBaseUrl: string
  model: string
  persistApiKey: boolean
  /** Protected by the system for this user; an older file may hold it plain. */
  apiKey?: string
  lastTest?: ProbeResult
}

export interface UserSetting {
  commonSetting: CommonSetting
  /** The user's own keys for the editor's commands. */
  shortcutConfig: Record<string, { value: string; text: string }>
  videoForm: VideoForm
  msgNotifyForm: object
  /** The user's own model endpoint. */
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

/** Adds what a stored object lacks, at every depth; what it holds beyond the defaults stays. */
export function withDefaults<T extends object>(defaults: T, stored: Partial<T>): T {
  const complete: T = { ...defaults, ...stored }
  for (const key in defaults) {
    const part = defaults[key]
    const own = stored[key]
    if (isObject(part)) complete[key] = isObject(own) ? withDefaults(part, own) : part
  }
  return complete
}
