import type { Benchmark, Budget } from './row.ts'
import { signIn } from './client.ts'
import { scriptSize, timeToShow } from './page-load.ts'

/** Signs in, and returns the page that the user then sees. */
const firstScreen = async (address = 'index.html') => ({ address, awaited: 'main *', stored: await signIn() })

export const mainWindow: Benchmark = {
  name: 'main window after the sign-in / around an empty route',
  limit: 1.5,
  measure: async () => timeToShow(await firstScreen()),
  baseline: async () => timeToShow(await firstScreen('empty-route.html')),
}

export const mainWindowScripts: Budget = {
  name: "the scripts of the main window's first screen",
  limit: 600,
  measure: async () => scriptSize(await firstScreen()),
}
