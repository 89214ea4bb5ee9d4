import { webAddress } from '@/foundation/helpers/web-address'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { utilsManager } from '@/foundation/platform/platform'

/** The system's browser needs the whole address. */
export function openConsolePage(path: string, consoleAddress: string): void {
  const address = webAddress(path, consoleAddress)
  // Without a console of its own, the address is that of the local service, which shows no pages.
  if (address) utilsManager.openInBrowser(address)
  else void message.info(t('consolePagesMissing'))
}

/** The documents stand beside the console. */
export async function openDocument(path: string): Promise<void> {
  const { remote_addr } = await utilsManager.getAppConfig()
  openConsolePage(path, remote_addr || location.href)
}
