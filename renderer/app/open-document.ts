import { utilsManager } from '@/foundation/platform/platform'

/** The system's browser needs the whole address. The documents stand beside the console. */
export async function openDocument(path: string): Promise<void> {
  const { remote_addr } = await utilsManager.getAppConfig()
  utilsManager.openInBrowser(new URL(path, remote_addr || location.href).href)
}
