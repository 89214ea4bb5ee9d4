import { readFileSync } from 'node:fs'
import { dialog } from 'electron'
import { parse } from 'yaml'

/** `conf.yaml`: the keys that the shell reads, and whatever else the pages and the engine find there. */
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

/** Ends the process when the file can't be used: neither the pages nor the engine could work without it. */
export function loadConfig(path: string): ShellConfig {
  try {
    return readConfig(path)
  } catch (error) {
    console.error(`FATAL: Failed to load config file at ${path}. App cannot start.`, error)
    // Nobody sees the console of an installed client.
    dialog.showErrorBox('Quorvix 启动失败', `无法读取配置文件 ${path}，请修正该文件或重新安装后再试。`)
    process.exit(1)
  }
}
