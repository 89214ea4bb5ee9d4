import type { GlobalShortcut } from 'electron'

const registered = new Set<string>()

/**
 * Only remembers which shortcuts the application has registered. Pressing them has no effect, because
 * Chromium doesn't report keys that are pressed outside of its windows.
 */
export const globalShortcut: Pick<GlobalShortcut, 'register' | 'unregister' | 'unregisterAll'> = {
  register(accelerator) {
    if (registered.has(accelerator)) return false
    registered.add(accelerator)
    return true
  },
  unregister: (accelerator) => void registered.delete(accelerator),
  unregisterAll: () => registered.clear(),
}
