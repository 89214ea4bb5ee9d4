/** The extension that the engine brings along. */
export const NEWEST_VERSION = '5.2.0'

/** A browser of this machine, under its type, with the extension of the engine in it. */
export interface Browser {
  isInstalled: boolean
  isRunning: boolean
  /** Empty without the extension. */
  pluginVersion: string
}
