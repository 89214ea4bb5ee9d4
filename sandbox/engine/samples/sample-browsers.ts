/*
 * Fills the table with browsers that differ in being installed, in running and in the version of
 * their plug-in.
 */
import type { Table } from '../base/table'
import { type Browser, NEWEST_VERSION } from '../state/rows/browser'

/** One browser for each state that the pages tell apart. */
export function addSampleBrowsers(browsers: Table<Browser>): void {
  browsers.put({ id: 'chrome', isInstalled: true, isRunning: false, pluginVersion: '5.1.0' })
  // Installed and running, but with an empty plug-in version, unlike Chrome and Firefox.
  browsers.put({ id: 'microsoft_edge', isInstalled: true, isRunning: true, pluginVersion: '' })
  browsers.put({ id: 'firefox', isInstalled: true, isRunning: false, pluginVersion: NEWEST_VERSION })
  browsers.put({ id: '360', isInstalled: false, isRunning: false, pluginVersion: '' })
}
