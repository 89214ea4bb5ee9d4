import type { Page } from 'playwright'
import { clickToClose } from './closing-click.ts'
import { waitUntil } from './wait-until.ts'

/**
 * Returns functions with which a test uses the client's tray icon and tray menu like a user. The client's
 * language must be English.
 */
export async function trayOf(pages: () => Page[]) {
  const find = (end: string) => waitUntil(end, () => pages().find((page) => page.url().endsWith(end)))
  const tray = await find('#tray')

  return {
    icon: tray.getByAltText('Quorvix'),
    entries: () => tray.getByRole('menuitem').allTextContents(),
    choose: (name: string) => tray.getByRole('menuitem', { name }).click(),

    /** Clicks a button in the message box that a menu entry has opened. */
    async answerBox(title: string, button: string): Promise<void> {
      const box = await find('#box')
      await waitUntil(`the box "${title}"`, async () => (await box.title()) === title)
      await clickToClose(box.getByRole('button', { name: button }))
    },
  }
}
