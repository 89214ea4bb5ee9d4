import type { Rectangle } from 'electron'
import type { Page } from 'playwright'
import { openPage, setPageMessageHandler, loadWithoutHistory } from './chromium'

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
 * Opens a small window that replaces a part of the operating system: the tray, a message box or a file
 * dialog. When a script in this window calls `desktopCall`, `onDesktopCall` gets the arguments.
 */
export async function openSystemPanel(
  kind: 'tray' | 'box',
  bounds: Rectangle,
  onDesktopCall: (...args: unknown[]) => unknown,
): Promise<Panel> {
  const page = await openPage(bounds)
  setPageMessageHandler(page, (_frame, ...args) => onDesktopCall(...args))
  return {
    page,
    async show(title, body) {
      const content = `<!doctype html><title>${escapeHtml(title)}</title><style>${style}</style>${body}`
      // Tests recognise the window by the end of this address, `#tray` or `#box`.
      await loadWithoutHistory(page, `data:text/html;charset=utf-8,${encodeURIComponent(content)}#${kind}`)
    },
  }
}
