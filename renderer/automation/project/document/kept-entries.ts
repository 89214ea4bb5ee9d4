import { isPlainObject, isString } from 'es-toolkit'
import { parseJson } from '@/foundation/helpers/parse-json'
import { storage } from '@/foundation/platform/storage'

const PREFIX = 'unsaved '

export interface KeptEntry {
  text: string
  /** Marks of the texts that it may replace: any other was written by someone else since. */
  replaces: string[]
}

/** Tells long texts apart where there is no room for them. */
export function markOf(text: string): string {
  let [one, other] = [0x811c9dc5, 0x1b873593]
  for (let index = 0; index < text.length; index++) {
    const unit = text.charCodeAt(index)
    one = Math.imul(one ^ unit, 0x01000193)
    other = Math.imul(other ^ unit, 0x85ebca6b)
  }
  return [text.length, one, other].join()
}

const isKeptEntry = (value: unknown): value is KeptEntry =>
  isPlainObject(value) && isString(value.text) && Array.isArray(value.replaces)

/** Texts that outlive the page, though not its window. */
export const keptEntries = {
  areThere: () => storage.keys('sessionStorage').some((key) => key.startsWith(PREFIX)),
  has: (key: string) => storage.get(PREFIX + key, 'sessionStorage') !== null,

  /** False when there is no room left. */
  keep(key: string, entry: KeptEntry): boolean {
    try {
      storage.set(PREFIX + key, JSON.stringify(entry), 'sessionStorage')
      return true
    } catch {
      storage.remove(PREFIX + key, 'sessionStorage')
      return false
    }
  },

  take(key: string): KeptEntry | undefined {
    const entry = parseJson(storage.get(PREFIX + key, 'sessionStorage'))
    storage.remove(PREFIX + key, 'sessionStorage')
    return isKeptEntry(entry) ? entry : undefined
  },
}
