/*
 * Holds the client's current plug-in manager and takes it through the start: fetch the list,
 * install, load, then activate. initializePluginManager has to run first, because
 * getPluginManager, and with it getExtensions and loadPlugins, throws without a manager.
 */
import { PluginManager, type PluginManagerOptions, type PluginRecord } from './plugin-manager'

let pluginManager: PluginManager | undefined

/**
 * Another call puts a new manager without any plug-ins in place of the current one. Settings pages
 * that were already added stay, because their registry doesn't belong to the manager.
 */
export async function initializePluginManager(options?: PluginManagerOptions): Promise<PluginManager> {
  pluginManager = new PluginManager(options)
  // Has to follow the assignment, because it listens to the variable's manager, and to precede any
  // installation, so that the first events are logged too.
  setupPluginManagerEvents()
  console.log('[pluginManager] Plugin manager initialized')
  return pluginManager
}

export function getPluginManager(): PluginManager {
  if (pluginManager) return pluginManager
  throw new Error('PluginManager not initialized. Call initializePluginManager() first.')
}

export const getExtensions = () => getPluginManager().getExtensions()

const loggedEvents = [
  ['plugin:install', 'installed'],
  ['plugin:uninstall', 'uninstalled'],
  ['plugin:load', 'loaded'],
  ['plugin:activate', 'activated'],
  ['plugin:deactivate', 'deactivated'],
] as const

/** Logs what happens to each plug-in, because the user interface doesn't show it. */
export function setupPluginManagerEvents(): void {
  for (const [event, change] of loggedEvents) {
    pluginManager?.$on(event, ({ config }) => console.log(`[pluginManager] Plugin ${change}: ${config.name}`))
  }
  pluginManager?.$on('plugin:error', ({ config }, error) =>
    console.error(`[pluginManager] Plugin error: ${config.name}`, error),
  )
}

/**
 * Loads and activates all plug-ins. If a plug-in fails, the error is logged, and the others are still loaded.
 * Resolves to the plug-ins that were loaded.
 */
export async function loadPlugins(): Promise<PluginRecord[]> {
  try {
    const manager = getPluginManager()
    const configs = await manager.getPluginList()
    console.log(`[pluginManager] Found ${configs.length} plugins`)
    const installed = await manager.installPlugins(configs)
    console.log(`[pluginManager] Installed ${installed.length} plugins`)
    const loaded = await manager.loadPlugins(installed.map(({ instanceId }) => instanceId))
    console.log(`[pluginManager] Loaded ${loaded.length} plugins`)
    // Activate one after another in the order of the list, so that if two plug-ins use the same
    // tab id, the later one wins.
    for (const { instanceId, config } of loaded) {
      await manager
        .activatePlugin(instanceId)
        .catch((error) => console.error(`[pluginManager] Failed to activate plugin ${config.name}:`, error))
    }
    // Includes plug-ins whose activation has failed, because only loading decides what is in this
    // list.
    return loaded
  } catch (error) {
    console.error('[pluginManager] Failed to load plugins:', error)
    // Passed on so that ExtensionManager doesn't go on to read the extensions.
    throw error
  }
}
