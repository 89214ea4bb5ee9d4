import type { MenuItem } from 'electron'

export type MenuEntry = Partial<Pick<MenuItem, 'label' | 'click'>>

export class Menu {
  /** Does nothing, because the windows of the sandbox have no menu bar. */
  static setApplicationMenu(): void {}

  static buildFromTemplate(items: MenuEntry[]): { items: MenuEntry[] } {
    return { items }
  }
}
