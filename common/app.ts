/**
 * The settings in `conf.yaml`, as Electron's main process sends them to the pages. The file may contain
 * settings that aren't listed here.
 */
export interface AppConfig {
  remote_addr?: string
  offline_mode: boolean
  app_auth_type?: string
  app_edition?: string
  /** If the user lets the client remember the password, this key encrypts the stored password. */
  remembered_login_key?: string
  update_feed_url?: string
  update_check_interval_min?: number
  [key: string]: unknown
}

/**
 * Facts about the running client, such as its version and its folders. Electron's main process sends them to
 * every new window.
 */
export interface AppRuntimeInfo {
  shellVersion: string
  appPath: string
  userDataPath: string
  appVersion: string
  release: string
  arch: string
  platform: string
  bridgePath: string
  resourcePath: string
  /** Path of the work folder, where the client and the engine store their data. */
  workPath: string
}

export const APP_RUNTIME_INFO_KEY = 'appRuntimeInfo'

export interface PluginConfig {
  name: string
  version: string
  entry: string
  enabled: boolean
}

export interface UpdateManifest {
  version: string
  date: string
  body: string
}

export interface UpdateProgress {
  percent: number
  transferred: number
  total: number
  bytesPerSecond: number
  delta: number
}

export interface UpdateError {
  code: string
  message: string
}

/**
 * Result of a search for updates. If the search has failed, or was skipped in offline mode, `couldUpdate` is
 * false and the other fields are missing.
 */
export interface UpdateCheckResult {
  couldUpdate: boolean
  downloaded?: boolean
  manifest?: UpdateManifest | null
}

export type Language = 'zh-CN' | 'en-US'

export type TrayMode = 'normal' | 'scheduling'
export type TrayStatus = 'busy' | 'idle'

export interface TrayChange {
  mode: TrayMode
  status?: TrayStatus
}
