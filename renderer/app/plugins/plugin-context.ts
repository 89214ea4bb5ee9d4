/*
 * Keeps one registry of settings pages for the whole client and gives access to it from two sides:
 * plug-ins get functions in their context, and the client gets the registry itself from
 * getExtensions. Pages are stored by id without their owner, so plug-ins share one set of ids.
 */
import type { PluginContext, PluginExtension, PluginSettings, SettingsTab } from './plugin-api'
import { SimpleRegistry } from './simple-registry'

/** The settings pages that plug-ins have added. */
const settingsExtension = new SimpleRegistry<SettingsTab>()

/** The parts of the client that plug-ins can extend. */
export interface ExtensionPoints {
  settings: SimpleRegistry<SettingsTab>
}

const createSettings = (): PluginSettings => ({
  registerSettingsTab: (tab) => settingsExtension.register(tab.id, tab),
  unregisterSettingsTab: (id) => settingsExtension.unregister(id),
  getSettingsTabs: () => settingsExtension.getAll(),
})

export class PluginContextManager {
  private static instance: PluginContextManager | undefined

  static getInstance(): PluginContextManager {
    return (this.instance ??= new PluginContextManager())
  }

  createContext(extension: PluginExtension): PluginContext {
    // The list of subscriptions is new for each context, but the settings functions of all
    // contexts work on the same registry.
    return { extension, subscriptions: [], settings: createSettings() }
  }

  getExtensions(): ExtensionPoints {
    return { settings: settingsExtension }
  }

  /**
   * Empties the registry in place, so results of getExtensions that callers already hold stay
   * connected to it.
   */
  clearAll(): void {
    settingsExtension.clear()
  }

  getStats(): { settingsTabs: number } {
    return { settingsTabs: settingsExtension.size() }
  }
}

export const getPluginContextManager = () => PluginContextManager.getInstance()

export const createPluginContext = (extension: PluginExtension) =>
  getPluginContextManager().createContext(extension)
