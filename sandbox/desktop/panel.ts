import type { Rectangle } from 'electron'
import type { Page } from 'playwright'
import { openPage, receiveCalls } from './chromium'

const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '"': '&quot;' }

export function escapeHtml(text = ''): string {
  return text.replace(/[&<"]/g, (character) => escapes[character] ?? '')
}

const style = `
  :root { color-scheme: light dark; font: 14px system-ui, sans-serif }
  body { margin: 16px; display: flex; flex-direction: column; gap: 12px }
  p { margin: 0; white-space: pre-wrap }
  button { font: inherit; padding: 6px 16px }
  footer { display: flex; gap: 8px; justify-content: flex-end }
`

export interface Panel {
  page: Page
  show(title: string, body: string): Promise<void>
}

/**
 * A small window for what Electron leaves to the system: the tray, boxes and file dialogs. What its page
 * hands to `desktopCall` comes to `onCall`.
 */
export async function openPanel(
  kind: 'tray' | 'box',
  place: Rectangle,
  onCall: (...args: unknown[]) => unknown,
): Promise<Panel> {
  const page = await openPage(place)
  receiveCalls(page, (_frame, ...args) => onCall(...args))
  return {
    page,
    async show(title, body) {
      const content = `<!doctype html><title>${escapeHtml(title)}</title><style>${style}</style>${body}`
      // The end of the address tells whoever drives the pages what this one is.
      await page.goto(`data:text/html;charset=utf-8,${encodeURIComponent(content)}#${kind}`)
    },
  }
}
