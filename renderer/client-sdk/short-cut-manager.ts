import type { DesktopBridge } from '@common/channels'
import type { ShortCutManager as Contract } from '@common/client-sdk'

export class ShortCutManager implements Contract {
  readonly baseShortCut = 'CommandOrControl+F'
  readonly toolbarShortCut = ['Shift+F5', 'F5', 'F10', 'F9', 'F8', 'Shift+F10']
  private readonly shortcuts: DesktopBridge['globalShortcut']

  constructor({ globalShortcut }: DesktopBridge) {
    this.shortcuts = globalShortcut
  }

  register(accelerator: string, callback: (...args: unknown[]) => void): void {
    void this.shortcuts.register(accelerator, callback)
  }

  unregister(accelerator: string): void {
    void this.shortcuts.unregister(accelerator)
  }

  unregisterAll(): void {
    void this.shortcuts.unregisterAll()
  }

  regeisterToolbar(): void {
    this.unregisterAll()
    for (const accelerator of this.toolbarShortCut) {
      this.register(accelerator, (argument) => console.log(`toolbarShortCut: ${argument}`))
    }
  }

  regeisterFlow(): void {}
}
