import { isPlainObject } from 'es-toolkit'
import { storage } from '@/foundation/platform/storage'

/**
 * Stores several named lists in one entry of the local storage. If there are more lists than `capacity`, the
 * lists that were added first are deleted.
 */
export class StorageCache<Entry> {
  constructor(
    private readonly storageKey: string,
    private readonly capacity: number,
    private readonly isEntry: (value: unknown) => value is Entry,
  ) {}

  private read(): Record<string, unknown> {
    try {
      const stored: unknown = JSON.parse(storage.get(this.storageKey) ?? '{}')
      return isPlainObject(stored) ? stored : {}
    } catch (error) {
      console.warn('Failed to get expanded keys from storage:', error)
      return {}
    }
  }

  get(subKey: string): Entry[] {
    const list = this.read()[subKey]
    return Array.isArray(list) ? list.filter(this.isEntry) : []
  }

  set(subKey: string, list: readonly Entry[]): void {
    if (!subKey) return
    const kept = Object.entries({ ...this.read(), [subKey]: list }).slice(-this.capacity)
    try {
      storage.set(this.storageKey, JSON.stringify(Object.fromEntries(kept)))
    } catch (error) {
      console.warn('Failed to save expanded keys to storage:', error)
    }
  }
}
