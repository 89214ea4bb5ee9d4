import type { MenuItem } from 'electron'

export type MenuEntry = Partial<Pick<MenuItem, 'label' | 'click'>>

export class Menu {
  static buildFromTemplate(items: MenuEntry[]): { items: MenuEntry[] } {
    return { items }
  }
}
