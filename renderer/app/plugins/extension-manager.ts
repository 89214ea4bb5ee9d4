import type { ExtensionPoints } from './plugin-context'
import { getExtensions, initializePluginManager, loadPlugins } from './plugin-host'

/**
 * Starts the plug-ins that the shell has found. Afterwards, `extensions` contains everything that they have
 * added to the client.
 */
export class ExtensionManager {
  extensions: ExtensionPoints | null = null

  constructor() {
    // `loadPlugins` has already logged the reason for the failure.
    this.init().catch(() => {})
  }

  private async init(): Promise<void> {
    await initializePluginManager()
    await loadPlugins()
    this.extensions = getExtensions()
  }
}

export const extension_default = new ExtensionManager()
