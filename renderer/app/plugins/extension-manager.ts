import type { ExtensionPoints } from './plugin-context'
import { getExtensions, initializePluginManager, loadPlugins } from './plugin-host'

/** Starts the plug-ins that the shell has found, and then offers what they have added. */
export class ExtensionManager {
  extensions: ExtensionPoints | null = null

  constructor() {
    // Why it has failed is in the log.
    this.init().catch(() => {})
  }

  private async init(): Promise<void> {
    await initializePluginManager()
    await loadPlugins()
    this.extensions = getExtensions()
  }
}

export const extension_default = new ExtensionManager()
