/**
 * The settings in `conf.yaml`, as the shell sends them to pages. Keys that
 * aren't listed here are included too.
 */
export interface AppConfig {
  remote_addr?: string
  offline_mode: boolean
  app_auth_type?: string
  app_edition?: string
  /** Key that encrypts a remembered login. */
  remembered_login_key?: string
  update_feed_url?: string
  update_check_interval_min?: number
  [key: string]: unknown
}

/** Information about the running client. The shell sends it to each window whose page it has loaded. */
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
 * Result of a search for updates. If the search failed, or was skipped in offline
 * mode, only `couldUpdate` is set.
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
