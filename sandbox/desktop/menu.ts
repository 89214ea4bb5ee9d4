import type { MenuItem } from 'electron'

export type MenuEntry = Partial<Pick<MenuItem, 'label' | 'click'>>

export class Menu {
  /** Chromium's windows here have none. */
  static setApplicationMenu(): void {}

  static buildFromTemplate(items: MenuEntry[]): { items: MenuEntry[] } {
    return { items }
  }
}
