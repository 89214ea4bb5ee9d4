import type { PluginConfig } from '@common/app'
import { Semaphore } from 'es-toolkit'
import { EventBus } from '@/foundation/page/event-bus'
import { utilsManager } from '@/foundation/platform/platform'
import { PluginExtension, type PluginContext, type PluginModule } from './plugin-api'
import { createPluginContext, getPluginContextManager, type ExtensionPoints } from './plugin-context'

export interface PluginRecord {
  /** The plug-in's name and version, such as "mail@1.0". */
  instanceId: string
  config: PluginConfig
  status: 'unloaded' | 'loading' | 'loaded' | 'failed'
  isActivated: boolean
  module?: PluginModule
  /** The error message if the plug-in couldn't be loaded. */
  error?: string
}

export interface PluginEvents {
  'plugin:install': [PluginRecord]
  'plugin:uninstall': [PluginRecord]
  'plugin:load': [PluginRecord]
  'plugin:activate': [PluginRecord]
  'plugin:deactivate': [PluginRecord]
  /** Emitted when a plug-in couldn't be loaded. */
  'plugin:error': [PluginRecord, Error]
}

const defaults = {
  /**
   * How long the list of plug-ins is cached, in milliseconds. After that, Electron's main process is asked
   * for the list again.
   */
  cacheTime: 5 * 60_000,
  enableCache: true,
  /** How many plug-ins may be loaded at the same time. */
  maxConcurrentLoads: 3,
  /** The time limit for loading one plug-in, in milliseconds. */
  timeout: 30_000,
}

export type PluginManagerOptions = Partial<typeof defaults>

const toError = (failure: unknown) => (failure instanceof Error ? failure : new Error(String(failure)))

/**
 * Loads the code of a plug-in. The library that downloads this code is imported only here, so that it isn't
 * loaded if there are no plug-ins.
 */
const loadModule = async (config: PluginConfig) => (await import('./remote-modules')).loadRemoteModule(config)

/**
 * Rejects if a plug-in isn't loaded within the time limit. Loading can't be cancelled, so it continues in the
 * background.
 */
function withTimeout<Result>(load: Promise<Result>, timeoutMs: number): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('Plugin loading timeout')), timeoutMs)
    void load.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}

/** Installs, loads, activates, deactivates and uninstalls plug-ins, and knows the state of each one. */
export class PluginManager extends EventBus<PluginEvents> {
  private readonly options: typeof defaults
  private readonly plugins = new Map<string, PluginRecord>()
  private readonly loads = new Map<PluginRecord, Promise<PluginRecord>>()
  private readonly loadSlots: Semaphore
  private cache: { data: PluginConfig[]; timestamp: number } | undefined

  constructor(options: PluginManagerOptions = {}) {
    super()
    this.options = { ...defaults, ...options }
    this.loadSlots = new Semaphore(this.options.maxConcurrentLoads)
  }

  getPlugin = (instanceId: string): PluginRecord | undefined => this.plugins.get(instanceId)
  getAllPlugins = (): PluginRecord[] => [...this.plugins.values()]
  getLoadedPlugins = (): PluginRecord[] => this.getAllPlugins().filter(({ status }) => status === 'loaded')
  isPluginInstalled = (instanceId: string): boolean => this.plugins.has(instanceId)
  isPluginLoaded = (instanceId: string): boolean => this.getPlugin(instanceId)?.status === 'loaded'
  getExtensions = (): ExtensionPoints => getPluginContextManager().getExtensions()

  clearCache(): void {
    this.cache = undefined
  }

  /** Returns the plug-ins that Electron's main process has found. */
  async getPluginList(): Promise<PluginConfig[]> {
    const { enableCache, cacheTime } = this.options
    if (this.cache && Date.now() - this.cache.timestamp < cacheTime) return this.cache.data
    try {
      const data = await utilsManager.getPluginList()
      if (enableCache) this.cache = { data, timestamp: Date.now() }
      return data
    } catch (error) {
      console.error('Failed to fetch plugin list:', error)
      throw new Error(`Failed to fetch plugins: ${toError(error).message}`, { cause: error })
    }
  }

  async installPlugin(config: PluginConfig): Promise<PluginRecord> {
    const instanceId = `${config.name}@${config.version}`
    const installedRecord = this.plugins.get(instanceId)
    if (installedRecord) return installedRecord
    const record: PluginRecord = { instanceId, config, status: 'unloaded', isActivated: false }
    this.plugins.set(instanceId, record)
    this.$emit('plugin:install', record)
    return record
  }

  async installPlugins(configs: PluginConfig[]): Promise<PluginRecord[]> {
    const records: PluginRecord[] = []
    for (const config of configs) {
      try {
        records.push(await this.installPlugin(config))
      } catch (error) {
        console.error(`Failed to install plugin ${config.name}:`, error)
      }
    }
    return records
  }

  /**
   * Loads a plug-in. If it's already being loaded, waits for the same result. If loading has failed before,
   * tries again.
   */
  async loadPlugin(instanceId: string): Promise<PluginRecord> {
    const record = this.getExistingPlugin(instanceId)
    if (record.status === 'loaded') return record
    const load = this.loads.get(record) ?? this.load(record).finally(() => this.loads.delete(record))
    this.loads.set(record, load)
    return load
  }

  /** Loads several plug-ins. Resolves to those that were loaded successfully. */
  async loadPlugins(instanceIds: string[]): Promise<PluginRecord[]> {
    const loads = await Promise.allSettled(instanceIds.map((id) => this.loadPlugin(id)))
    return loads.filter((load) => load.status === 'fulfilled').map(({ value }) => value)
  }

  async activatePlugin(instanceId: string): Promise<void> {
    const record = this.getExistingPlugin(instanceId)
    const { config, module } = record
    const { name, entry } = config
    if (record.isActivated) return console.log(`[PluginManager] Plugin ${name} is already activated`)
    if (!module) throw new Error(`Plugin ${name} module not loaded`)
    console.log(`[PluginManager] Activating plugin ${name}`)
    try {
      const context = createPluginContext(new PluginExtension(name, entry, false, config))
      await module.activate?.(context)
      this.registerContributions(module, context)
      record.isActivated = true
      this.$emit('plugin:activate', record)
      console.log(`[PluginManager] Plugin ${name} activated successfully`)
    } catch (error) {
      console.error(`[PluginManager] Failed to activate plugin ${name}:`, error)
      throw error
    }
  }

  async deactivatePlugin(instanceId: string): Promise<void> {
    const record = this.getExistingPlugin(instanceId)
    const { config, module } = record
    const { name } = config
    if (!record.isActivated) return console.log(`[PluginManager] Plugin ${name} is not activated`)
    console.log(`[PluginManager] Deactivating plugin ${name}`)
    try {
      await module?.deactivate?.()
      if (module?.contributes) this.unregisterContributions(name)
      record.isActivated = false
      this.$emit('plugin:deactivate', record)
      console.log(`[PluginManager] Plugin ${name} deactivated successfully`)
    } catch (error) {
      console.error(`[PluginManager] Failed to deactivate plugin ${name}:`, error)
      throw error
    }
  }

  async uninstallPlugin(instanceId: string): Promise<void> {
    const record = this.getExistingPlugin(instanceId)
    if (record.isActivated) await this.deactivatePlugin(instanceId)
    this.plugins.delete(instanceId)
    this.$emit('plugin:uninstall', record)
  }

  async destroy(): Promise<void> {
    for (const instanceId of this.plugins.keys()) {
      try {
        await this.deactivatePlugin(instanceId)
        await this.uninstallPlugin(instanceId)
      } catch (error) {
        console.error(`Failed to destroy plugin ${instanceId}:`, error)
      }
    }
    this.plugins.clear()
    this.loads.clear()
    this.clearCache()
    this.$offAll()
  }

  private getExistingPlugin(instanceId: string): PluginRecord {
    const record = this.plugins.get(instanceId)
    if (!record) throw new Error(`Plugin ${instanceId} not found`)
    return record
  }

  private async load(record: PluginRecord): Promise<PluginRecord> {
    record.status = 'loading'
    await this.loadSlots.acquire()
    try {
      record.module = await withTimeout(loadModule(record.config), this.options.timeout)
      record.status = 'loaded'
      delete record.error
      this.$emit('plugin:load', record)
      return record
    } catch (failure) {
      const error = toError(failure)
      record.status = 'failed'
      record.error = error.message
      this.$emit('plugin:error', record, error)
      throw failure
    } finally {
      this.loadSlots.release()
    }
  }

  private registerContributions({ contributes }: PluginModule, { settings }: PluginContext): void {
    for (const tab of contributes?.settingsTabs ?? []) settings.registerSettingsTab(tab)
  }

  /**
   * Called when a plug-in was deactivated. Its settings pages can't be removed, because nothing is stored
   * about which plug-in has added which page. So this function only writes to the log.
   */
  private unregisterContributions(name: string): void {
    console.log(`[PluginManager] Unregistering contributions for plugin: ${name}`)
  }
}
