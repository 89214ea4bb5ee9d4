/*
 * Compares how long the home screen takes to show its first content with the same time for an
 * empty route, and limits that screen's scripts to 600 kilobytes. Each measurement signs in anew
 * and hands the stored values to the window that it opens.
 */
import type { Benchmark, SizeLimit } from './benchmark.ts'
import { signInDemoAccount } from './client.ts'
import { measureScriptSize, measureLoadTime } from './page-load.ts'

/** Signs in, and describes the page that the user sees after the sign-in. */
const firstScreen = async (address = 'index.html') => ({
  address,
  awaited: 'main *',
  stored: await signInDemoAccount(),
})

export const mainWindow: Benchmark = {
  name: 'main window after the sign-in / around an empty route',
  limit: 1.5,
  measure: async () => measureLoadTime(await firstScreen()),
  baseline: async () => measureLoadTime(await firstScreen('empty-route.html')),
}

export const mainWindowScripts: SizeLimit = {
  name: "the scripts of the main window's first screen",
  limit: 600,
  measure: async () => measureScriptSize(await firstScreen()),
}
