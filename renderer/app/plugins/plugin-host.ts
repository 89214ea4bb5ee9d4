import { utilsManager } from '@/foundation/platform/platform'
import { loadPlugins } from './load-plugins'
import { PluginManager } from './plugin-manager'

/** Starts the plug-ins that the shell has found. Without one, their runtime is never fetched. */
export async function startPluginHost(): Promise<void> {
  const manager = new PluginManager(async (config) =>
    (await import('./remote-modules')).loadRemoteModule(config),
  )
  try {
    await loadPlugins(manager, await utilsManager.getPluginList())
  } catch (error) {
    console.error('[pluginManager] Failed to load plugins:', error)
  }
}
