import { toSafeWebAddress } from '@/foundation/helpers/safe-links'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { utilsManager } from '@/foundation/platform/platform'

/** Opens a page of the console in the user's web browser. The browser needs an absolute address. */
export function openConsolePage(path: string, consoleAddress: string): void {
  const address = toSafeWebAddress(path, consoleAddress)
  // If the client isn't connected to a console, `consoleAddress` is the address of the local service, which
  // has no web pages. `toSafeWebAddress` then returns undefined.
  if (address) utilsManager.openInBrowser(address)
  else void message.info(t('consolePagesMissing'))
}

/** Opens a page of the documentation, which is on the same server as the console. */
export async function openDocumentation(path: string): Promise<void> {
  const { remote_addr } = await utilsManager.getAppConfig()
  openConsolePage(path, remote_addr || location.href)
}
