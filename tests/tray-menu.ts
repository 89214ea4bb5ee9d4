import type { Page } from 'playwright'
import { clickToClose } from './closing-click.ts'
import { waitUntil } from './wait-until.ts'

/** The tray of an English client, as its user sees it. */
export async function trayOf(pages: () => Page[]) {
  const find = (end: string) => waitUntil(end, () => pages().find((page) => page.url().endsWith(end)))
  const tray = await find('#tray')

  return {
    icon: tray.getByAltText('Quorvix'),
    entries: () => tray.getByRole('menuitem').allTextContents(),
    choose: (name: string) => tray.getByRole('menuitem', { name }).click(),

    /** Presses a button of the box that an entry has opened. */
    async answerBox(title: string, button: string): Promise<void> {
      const box = await find('#box')
      await waitUntil(`the box "${title}"`, async () => (await box.title()) === title)
      await clickToClose(box.getByRole('button', { name: button }))
    },
  }
}
