import type { PluginConfig } from '@common/app'
import type { Component } from 'vue'

/** A page that a plug-in adds to the settings of the client. */
export interface SettingsTab {
  id: string
  /** The name of one of the client's icons. */
  icon: string
  /** The title of the page, or the key of a translated title. */
  title: string
  content: Component
}

export interface Disposer {
  dispose(): void
}

/** Functions with which a plug-in can add, remove and list settings pages. */
export interface PluginSettings {
  registerSettingsTab(tab: SettingsTab): Disposer
  unregisterSettingsTab(id: string): void
  getSettingsTabs(): SettingsTab[]
}

/** Information about a plug-in, which the plug-in itself receives when it's activated. */
export class PluginExtension {
  constructor(
    readonly id: string,
    /** The address of the plug-in's manifest. */
    readonly extensionPath: string,
    readonly isActive: boolean,
    readonly packageJSON: PluginConfig,
  ) {}
}

export interface PluginContext {
  extension: PluginExtension
  /** A list in which the plug-in can store its own clean-up functions. The client never calls them. */
  subscriptions: Disposer[]
  settings: PluginSettings
}

/** The default export of the JavaScript module `./index`, which each plug-in has to provide. */
export interface PluginModule {
  activate?(context: PluginContext): void | Promise<void>
  deactivate?(): void | Promise<void>
  /** Settings pages that the client adds after `activate` has succeeded. */
  contributes?: { settingsTabs?: SettingsTab[] }
}
