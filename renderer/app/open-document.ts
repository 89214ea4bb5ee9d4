import { toSafeWebAddress } from '@/foundation/helpers/safe-links'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { utilsManager } from '@/foundation/platform/platform'

/** Opens a web page of the remote server in the user's web browser. */
export function openServerPage(path: string, serverAddress: string): void {
  const address = toSafeWebAddress(path, serverAddress)
  // Without a remote server, `serverAddress` is the address of the engine's local server, which has no web
  // pages. `toSafeWebAddress` returns undefined in this case.
  if (address) utilsManager.openInBrowser(address)
  else void message.info(t('consolePagesMissing'))
}

/** Opens a page of the documentation, which is on the remote server, in the user's web browser. */
export async function openDocumentation(path: string): Promise<void> {
  const { remote_addr } = await utilsManager.getAppConfig()
  openServerPage(path, remote_addr || location.href)
}
