import { isPlainObject, isString, partition, uniq } from 'es-toolkit'
import { parseJson } from '../helpers/parse-json'
import { t } from '../i18n/i18n'
import { storage } from '../platform/storage'
import { message } from './feedback'

const PREFIX = 'unsaved '
const TOAST_SECONDS = 10

/**
 * Unsaved work of the user, such as a changed flow or a value in a form. When the session expires, the work
 * is stored in the session storage. It is restored when the same user signs in again and opens the same robot
 * or dialog.
 */
export interface UnsavedWork {
  /** Identifies the unsaved work. Different users may have unsaved work with the same id. */
  id: string
  /** The name by which messages to the user mention the unsaved work, such as the name of a flow. */
  name: string
  /**
   * The name of the robot that the user has to open to get the unsaved work back. Undefined if `name` already
   * says what to open.
   */
  place?: string
  /**
   * The unsaved work as text. Undefined if the work must not be stored, like a password, or can't be
   * converted to text.
   */
  text?: string
  /**
   * All saved versions that the server may contain at the moment. If the server contains another version
   * later, somebody else has saved changes. Undefined if nothing was saved before.
   */
  storedTexts?: string[]
}

interface KeptWork {
  text: string
  /**
   * Hashes of the saved versions that `text` may replace. If the server contains any other version, somebody
   * else has saved changes, which must not be overwritten.
   */
  replaces: string[]
}

/**
 * The user to whom unsaved work belongs. If the same person signs in to another organisation, this counts as
 * another user.
 */
interface Owner {
  /** Returns a text that identifies the user, or undefined as long as the signed-in user isn't known. */
  id(): string | undefined
  find(): Promise<unknown>
}

let owner: Owner = { id: () => undefined, find: async () => undefined }

/**
 * Sets the user to whom all unsaved work of this page belongs. Called when the page of the main window
 * starts.
 */
export function setUnsavedWorkOwner(pageOwner: Owner): void {
  owner = pageOwner
}

/**
 * Returns a short hash of a text, by which two versions of a long text can be compared. The session storage
 * has no room for the texts themselves.
 */
function hashOf(text: string): string {
  let [firstHash, secondHash] = [0x811c9dc5, 0x1b873593]
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index)
    firstHash = Math.imul(firstHash ^ code, 0x01000193)
    secondHash = Math.imul(secondHash ^ code, 0x85ebca6b)
  }
  return [text.length, firstHash, secondHash].join()
}

const isKeptWork = (value: unknown): value is KeptWork =>
  isPlainObject(value) && isString(value.text) && Array.isArray(value.replaces)

function keyOf(id: string): string | undefined {
  const ownerId = owner.id()
  return ownerId && PREFIX + JSON.stringify([ownerId, id])
}

/** Stores unsaved work in the session storage. Returns false if this isn't possible. */
export function storeUnsavedWork({ id, text, storedTexts = [] }: UnsavedWork): boolean {
  const key = keyOf(id)
  if (!key || text === undefined) return false
  const kept: KeptWork = { text, replaces: storedTexts.map(hashOf) }
  try {
    storage.set(key, JSON.stringify(kept), 'sessionStorage')
    return true
  } catch {
    // The session storage is full. Remove the older version of the same work, so that it isn't restored by
    // mistake.
    storage.remove(key, 'sessionStorage')
    return false
  }
}

export function deleteStoredUnsavedWork({ id }: Pick<UnsavedWork, 'id'>): void {
  const key = keyOf(id)
  if (key) storage.remove(key, 'sessionStorage')
}

/**
 * Stores as much unsaved work as possible in the session storage. Returns a message for the user, which lists
 * what was stored and what is lost.
 */
export function storeAndReportUnsavedWork(works: readonly UnsavedWork[]): string {
  const [kept, lost] = partition(works, storeUnsavedWork)
  const places = uniq(kept.map(({ name, place }) => place ?? name))
  const names = uniq(lost.map(({ name }) => name))
  return [
    places.length > 0 && t('unsaved.kept', { names: places.join(', ') }),
    names.length > 0 && t('unsaved.lost', { names: names.join(', ') }),
  ]
    .filter(Boolean)
    .join(' ')
}

/** Returns whether the session storage contains unsaved work of any user. */
export const isAnyUnsavedWorkStored = () =>
  storage.keys('sessionStorage').some((key) => key.startsWith(PREFIX))

/**
 * If the session storage contains unsaved work, finds out who is signed in. Call this before the functions
 * below, because they only return the work of the signed-in user.
 */
export async function determineUnsavedWorkOwner(): Promise<void> {
  if (isAnyUnsavedWorkStored()) await owner.find()
}

/** Returns the ids of all unsaved work that the session storage contains for the signed-in user. */
export function getStoredUnsavedWorkIds(): string[] {
  return storage.keys('sessionStorage').flatMap((key) => {
    const parts = key.startsWith(PREFIX) && parseJson(key.slice(PREFIX.length))
    return Array.isArray(parts) && parts[0] === owner.id() ? String(parts[1]) : []
  })
}

export function isUnsavedWorkStored(id: string): boolean {
  const key = keyOf(id)
  return key !== undefined && storage.get(key, 'sessionStorage') !== null
}

/**
 * Removes unsaved work from the session storage and returns its text, so that the caller can restore it. If
 * somebody else has saved changes since, returns undefined, and the unsaved text is only passed to
 * `addToUndoHistory`. In both cases, a message informs the user.
 */
export function takeStoredUnsavedWork(
  id: string,
  displayName: string,
  savedText?: string,
  addToUndoHistory?: (text: string) => void,
): string | undefined {
  const key = keyOf(id)
  const kept = key && parseJson(storage.get(key, 'sessionStorage'))
  deleteStoredUnsavedWork({ id })
  // There is nothing to restore: the server has saved the text after all, although the request seemed to
  // fail.
  if (!isKeptWork(kept) || kept.text === savedText) return undefined
  if (savedText !== undefined && !kept.replaces.includes(hashOf(savedText))) {
    addToUndoHistory?.(kept.text)
    const notice = addToUndoHistory ? 'unsaved.changedElsewhere' : 'unsaved.changedMeanwhile'
    return void message.warning(t(notice, { name: displayName }), TOAST_SECONDS)
  }
  void message.success(t('unsaved.putBack', { name: displayName }), TOAST_SECONDS)
  return kept.text
}
