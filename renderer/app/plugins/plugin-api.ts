import type { PluginConfig } from '@common/app'
import type { Component } from 'vue'

/** A page that a plug-in adds to the setting center. */
export interface SettingsTab {
  id: string
  /** The name of one of the page's icons. */
  icon: string
  /** Names its text in the catalogue, or is the text. */
  title: string
  content: Component
}

export interface Disposer {
  dispose(): void
}

/** Acts on the tabs of all plug-ins. */
export interface PluginSettings {
  registerSettingsTab(tab: SettingsTab): Disposer
  unregisterSettingsTab(id: string): void
  getSettingsTabs(): SettingsTab[]
}

/** What a plug-in is told about itself. */
export class PluginExtension {
  constructor(
    readonly id: string,
    /** The address of its manifest. */
    readonly extensionPath: string,
    readonly isActive: boolean,
    readonly packageJSON: PluginConfig,
  ) {}
}

export interface PluginContext {
  extension: PluginExtension
  /** The plug-in's own; the host never reads it. */
  subscriptions: Disposer[]
  settings: PluginSettings
}

/** The default export of the module that a plug-in exposes as `./index`. */
export interface PluginModule {
  activate?(context: PluginContext): void | Promise<void>
  deactivate?(): void | Promise<void>
  /** Registered once `activate` has succeeded. */
  contributes?: { settingsTabs?: SettingsTab[] }
}
