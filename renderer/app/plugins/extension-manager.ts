import type { ExtensionPoints } from './plugin-context'
import { getExtensions, initializePluginManager, loadPlugins } from './plugin-host'

/**
 * Starts all plug-ins that Electron's main process has found. Afterwards, `extensions` contains everything
 * that the plug-ins have added to the client.
 */
export class ExtensionManager {
  extensions: ExtensionPoints | null = null

  constructor() {
    // If loading the plug-ins fails, ignore the error, because `loadPlugins` has already logged it.
    this.init().catch(() => {})
  }

  private async init(): Promise<void> {
    await initializePluginManager()
    await loadPlugins()
    this.extensions = getExtensions()
  }
}

export const extension_default = new ExtensionManager()
