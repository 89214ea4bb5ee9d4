import type { Clipboard } from 'electron'
import { getBrowserContext } from './chromium'

/** Returns any open page, because Chromium can only access the system's clipboard from a page. */
function anyPage() {
  const [page] = getBrowserContext().pages()
  if (!page) throw new Error('No page is open.')
  return page
}

export const clipboard: Pick<Clipboard, 'readText' | 'writeText'> = {
  readText: () => anyPage().evaluate(() => navigator.clipboard.readText()),
  writeText: (text) => anyPage().evaluate((copied) => navigator.clipboard.writeText(copied), text),
}
