import type { PluginConfig } from '@common/app'
import type { PluginManager, PluginRecord } from './plugin-manager'

/** A plug-in that fails is logged, and the page goes on without it. Answers those that have loaded. */
export async function loadPlugins(manager: PluginManager, configs: PluginConfig[]): Promise<PluginRecord[]> {
  console.log(`[pluginManager] Found ${configs.length} plugins`)
  const installed = configs.map((config) => manager.installPlugin(config))
  console.log(`[pluginManager] Installed ${installed.length} plugins`)
  const loaded = await manager.loadPlugins(installed.map(({ instanceId }) => instanceId))
  console.log(`[pluginManager] Loaded ${loaded.length} plugins`)
  for (const { instanceId, config } of loaded) {
    await manager
      .activatePlugin(instanceId)
      .catch((error) => console.error(`[pluginManager] Failed to activate plugin ${config.name}:`, error))
  }
  return loaded
}
