import type { Rectangle } from 'electron'
import type { Page } from 'playwright'
import { openPage, receiveCalls, replacePage } from './chromium'

const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '"': '&quot;' }

export function escapeHtml(text = ''): string {
  return text.replace(/[&<"]/g, (character) => escapes[character] ?? '')
}

const style = `
  :root { color-scheme: light dark; --line: color-mix(in srgb, CanvasText 20%, Canvas) }
  * { box-sizing: border-box; font: 14px system-ui, sans-serif }
  body { min-height: 100vh; margin: 0; padding: 16px; display: flex; flex-direction: column; gap: 12px }
  p { margin: 0; white-space: pre-wrap }
  button, select, textarea { padding: 6px 16px; border: 1px solid var(--line); border-radius: 6px; background: none }
  button:hover { background: var(--line) }
  select { flex: 1 }
  footer { margin-top: auto; display: flex; gap: 8px; justify-content: flex-end }
  [role='menu'] { margin: 0 -8px; display: grid }
  [role='menuitem'] { padding: 8px; border: 0; text-align: start }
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
      await replacePage(page, `data:text/html;charset=utf-8,${encodeURIComponent(content)}#${kind}`)
    },
  }
}
