import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import type { Tray as ElectronTray } from 'electron'
import { app } from './app'
import { BrowserWindow } from './browser-window'
import type { MenuEntry } from './menu'
import { escapeHtml, openSystemPanel, type Panel } from './panel'
import { getTrayBounds } from './screen'

type ImplementedMembers = Pick<ElectronTray, 'setToolTip' | 'setContextMenu' | 'destroy'>

/**
 * Resolves when the application has opened its first window. The tray's window is only opened afterwards, so
 * that it doesn't delay the first window.
 */
const firstWindowShown = new Promise((resolve) => app.once('browser-window-focus', resolve))

/** Imitates the tray icon of an application: shows the icon and its menu in a small window. */
export class Tray extends EventEmitter implements ImplementedMembers {
  readonly #icon: string
  #panel: Promise<Panel>
  #toolTip = ''
  #entries: readonly MenuEntry[] = []
  #isDestroyed = false

  constructor(icon: string) {
    super()
    this.#icon = `data:image/png;base64,${readFileSync(icon, 'base64')}`
    this.#panel = this.#open()
  }

  async #open(): Promise<Panel> {
    await firstWindowShown
    const panel = await openSystemPanel('tray', getTrayBounds(240, 260), (entry) => {
      if (entry === 'icon') this.emit('click')
      else this.#entries[Number(entry)]?.click?.()
    })
    await BrowserWindow.restoreFocus()
    // Open the tray's window again if the user closes it. A real tray can't be closed, and may be the only
    // way to show a hidden window again.
    panel.page.on('close', () => {
      if (this.#isDestroyed) return
      this.#panel = this.#open()
      this.#show()
    })
    return panel
  }

  setToolTip(toolTip: string): void {
    this.#toolTip = toolTip
    this.#show()
  }

  setContextMenu(menu: { items: readonly MenuEntry[] } | null): void {
    this.#entries = menu?.items ?? []
    this.#show()
  }

  destroy(): void {
    this.#isDestroyed = true
    void this.#panel.then(({ page }) => page.close()).catch(() => {})
  }

  #show(): void {
    const toolTip = escapeHtml(this.#toolTip)
    const icon = `<img src="${this.#icon}" alt="${toolTip}" title="${toolTip}" width="32" onclick="desktopCall('icon')">`
    const entries = this.#entries.map(
      ({ label }, index) =>
        `<button role="menuitem" onclick="desktopCall(${index})">${escapeHtml(label)}</button>`,
    )
    const menu = `<div role="menu">${entries.join('')}</div>`
    void this.#panel.then((panel) => panel.show(`${this.#toolTip} · tray`, icon + menu)).catch(() => {})
  }
}
