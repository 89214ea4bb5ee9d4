import type { PluginConfig } from '@common/app'
import { Semaphore } from 'es-toolkit'
import type { PluginModule } from './plugin-api'
import { createPluginContext } from './plugin-context'

export interface PluginRecord {
  /** Name and version. */
  instanceId: string
  config: PluginConfig
  status: 'unloaded' | 'loading' | 'loaded' | 'failed'
  isActivated: boolean
  module?: PluginModule
  /** Why the last load has failed. */
  error?: string
}

const MAX_CONCURRENT_LOADS = 3
const LOAD_TIMEOUT_MS = 30_000

/** What is late is not stopped, but nobody waits for it. */
function inTime<Result>(load: Promise<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('Plugin loading timeout')), LOAD_TIMEOUT_MS)
    void load.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}

/** Keeps one record for each plug-in, and leads it from its manifest to its activation and back. */
export class PluginManager {
  private readonly plugins = new Map<string, PluginRecord>()
  private readonly loads = new Map<PluginRecord, Promise<PluginRecord>>()
  private readonly places = new Semaphore(MAX_CONCURRENT_LOADS)

  constructor(private readonly loadModule: (config: PluginConfig) => Promise<PluginModule | undefined>) {}

  installPlugin(config: PluginConfig): PluginRecord {
    const instanceId = `${config.name}@${config.version}`
    const known = this.plugins.get(instanceId)
    if (known) return known
    const record: PluginRecord = { instanceId, config, status: 'unloaded', isActivated: false }
    this.plugins.set(instanceId, record)
    console.log(`[pluginManager] Plugin installed: ${config.name}`)
    return record
  }

  /** Joins a load that is under way; one that has failed is tried anew. */
  async loadPlugin(instanceId: string): Promise<PluginRecord> {
    const record = this.recordOf(instanceId)
    if (record.status === 'loaded') return record
    const load = this.loads.get(record) ?? this.load(record).finally(() => this.loads.delete(record))
    this.loads.set(record, load)
    return load
  }

  /** Answers those that have loaded. */
  async loadPlugins(instanceIds: string[]): Promise<PluginRecord[]> {
    const loads = await Promise.allSettled(instanceIds.map((id) => this.loadPlugin(id)))
    return loads.filter((load) => load.status === 'fulfilled').map(({ value }) => value)
  }

  async activatePlugin(instanceId: string): Promise<void> {
    const record = this.recordOf(instanceId)
    const { config, module } = record
    if (record.isActivated) return console.log(`[PluginManager] Plugin ${config.name} is already activated`)
    if (!module) throw new Error(`Plugin ${config.name} module not loaded`)
    console.log(`[PluginManager] Activating plugin ${config.name}`)
    const context = createPluginContext(config)
    await module.activate?.(context)
    for (const tab of module.contributes?.settingsTabs ?? []) context.settings.registerSettingsTab(tab)
    record.isActivated = true
    console.log(`[PluginManager] Plugin ${config.name} activated successfully`)
  }

  /** Its tabs stay: the registry does not know whose they are. */
  async deactivatePlugin(instanceId: string): Promise<void> {
    const record = this.recordOf(instanceId)
    if (!record.isActivated) return
    await record.module?.deactivate?.()
    record.isActivated = false
    console.log(`[PluginManager] Plugin ${record.config.name} deactivated successfully`)
  }

  async uninstallPlugin(instanceId: string): Promise<void> {
    const { config } = this.recordOf(instanceId)
    await this.deactivatePlugin(instanceId)
    this.plugins.delete(instanceId)
    console.log(`[pluginManager] Plugin uninstalled: ${config.name}`)
  }

  private recordOf(instanceId: string): PluginRecord {
    const record = this.plugins.get(instanceId)
    if (!record) throw new Error(`Plugin ${instanceId} not found`)
    return record
  }

  private async load(record: PluginRecord): Promise<PluginRecord> {
    record.status = 'loading'
    await this.places.acquire()
    try {
      record.module = await inTime(this.loadModule(record.config))
      record.status = 'loaded'
      delete record.error
      console.log(`[pluginManager] Plugin loaded: ${record.config.name}`)
      return record
    } catch (error) {
      record.status = 'failed'
      record.error = error instanceof Error ? error.message : String(error)
      console.error(`[pluginManager] Plugin error: ${record.config.name}`, error)
      throw error
    } finally {
      this.places.release()
    }
  }
}
