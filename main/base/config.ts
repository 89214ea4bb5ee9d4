import { readFileSync } from 'node:fs'
import { dialog } from 'electron'
import { parse } from 'yaml'

/**
 * The settings in `conf.yaml` that Electron's main process uses. The file also contains settings for the
 * pages and the engine.
 */
export interface ShellConfig {
  offline_mode?: boolean
  remote_addr?: string
  update_feed_url?: string
  update_check_interval_min?: number
  [key: string]: unknown
}

export function readConfig(path: string): ShellConfig {
  const config: unknown = parse(readFileSync(path, 'utf8')) ?? {}
  if (typeof config !== 'object' || Array.isArray(config)) throw new Error('The file holds no settings.')
  return { ...config }
}

/**
 * Reads `conf.yaml`. If that fails, shows an error and quits the client, because neither the pages nor the
 * engine work without these settings.
 */
export function loadConfig(path: string): ShellConfig {
  try {
    return readConfig(path)
  } catch (error) {
    console.error(`FATAL: Failed to load config file at ${path}. App cannot start.`, error)
    // Users of an installed client can't see the output of `console.error`, so show the error in a dialog,
    // too.
    dialog.showErrorBox('Quorvix 启动失败', `无法读取配置文件 ${path}，请修正该文件或重新安装后再试。`)
    process.exit(1)
  }
}
