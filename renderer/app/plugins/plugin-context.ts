import type { PluginConfig } from '@common/app'
import type { PluginContext, SettingsTab } from './plugin-api'

/** The tabs of all plug-ins by their ids. A later one takes the place of an earlier one with its id. */
export const settingsExtension = new Map<string, SettingsTab>()

export function createPluginContext(config: PluginConfig): PluginContext {
  const unregisterSettingsTab = (id: string) => void settingsExtension.delete(id)
  return {
    extension: { id: config.name, extensionPath: config.entry, isActive: false, packageJSON: config },
    subscriptions: [],
    settings: {
      registerSettingsTab(tab) {
        settingsExtension.set(tab.id, tab)
        return { dispose: () => unregisterSettingsTab(tab.id) }
      },
      unregisterSettingsTab,
      getSettingsTabs: () => [...settingsExtension.values()],
    },
  }
}
