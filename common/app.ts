/** `conf.yaml` as the pages see it: the keys they read, and whatever else the file holds. */
export interface AppConfig {
  remote_addr?: string
  offline_mode: boolean
  app_auth_type?: string
  app_edition?: string
  /** Encrypts the login that a user lets the client remember. */
  remembered_login_key?: string
  update_feed_url?: string
  update_check_interval_min?: number
  [key: string]: unknown
}

/** Facts about the running application, sent to each window whose page the shell has loaded. */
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
  /** The work folder, which holds the engine. */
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

/** A check that could not be made, or was skipped in offline use, has `couldUpdate` alone. */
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
