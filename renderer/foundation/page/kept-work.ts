import { isPlainObject, isString, partition, uniq } from 'es-toolkit'
import { parseJson } from '../helpers/parse-json'
import { t } from '../i18n/i18n'
import { storage } from '../platform/storage'
import { message } from './feedback'

const PREFIX = 'unsaved '
const TOAST_SECONDS = 10

/**
 * Unsaved work that can be kept in the session storage when the session has expired. The work is restored
 * when the same user signs in again and opens the same robot or dialog.
 */
export interface UnsavedWork {
  /** Identifies this work among all unsaved work of the same user. */
  id: string
  /** The name of the work in messages to the user. */
  name: string
  /**
   * The name of the robot that the user has to open to restore the work. Undefined if `name` already says
   * what to open.
   */
  place?: string
  /**
   * The unsaved text. Undefined if the work can't be converted to text, or must not be kept, like a password.
   */
  text?: string
  /**
   * Only if the work replaces a saved text: all versions of this text that the service may contain at the
   * moment.
   */
  storedTexts?: string[]
}

interface KeptWork {
  text: string
  /**
   * Hashes of the saved texts that the kept text may replace. Any other text on the service is newer:
   * somebody has changed the text in the meantime.
   */
  replaces: string[]
}

/** The user to whom unsaved work belongs: an account in a workspace. */
interface Owner {
  /** Identifies the user. Returns undefined as long as the user isn't known. */
  id(): string | undefined
  find(): Promise<unknown>
}

let owner: Owner = { id: () => undefined, find: async () => undefined }

/** Sets the user to whom all unsaved work of this page belongs. The main page calls this when it starts. */
export function setWorkOwner(pageOwner: Owner): void {
  owner = pageOwner
}

/**
 * Returns a short hash of a text. Long texts are compared by their hashes, because the session storage has no
 * room for the texts themselves.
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

/** Keeps unsaved work in the session storage. Returns false if this was not possible. */
export function keepWork({ id, text, storedTexts = [] }: UnsavedWork): boolean {
  const key = keyOf(id)
  if (!key || text === undefined) return false
  const kept: KeptWork = { text, replaces: storedTexts.map(hashOf) }
  try {
    storage.set(key, JSON.stringify(kept), 'sessionStorage')
    return true
  } catch {
    // The session storage is full. Remove the older version of this work, so that it can't be restored by
    // mistake.
    storage.remove(key, 'sessionStorage')
    return false
  }
}

export function deleteKeptWork({ id }: Pick<UnsavedWork, 'id'>): void {
  const key = keyOf(id)
  if (key) storage.remove(key, 'sessionStorage')
}

/**
 * Keeps as much of the unsaved work as possible. Returns a message for the user, which lists what was kept
 * and what is lost.
 */
export function keepAllWork(works: readonly UnsavedWork[]): string {
  const [kept, lost] = partition(works, keepWork)
  const places = uniq(kept.map(({ name, place }) => place ?? name))
  const names = uniq(lost.map(({ name }) => name))
  return [
    places.length > 0 && t('unsaved.kept', { names: places.join(', ') }),
    names.length > 0 && t('unsaved.lost', { names: names.join(', ') }),
  ]
    .filter(Boolean)
    .join(' ')
}

/** Returns whether the session storage contains kept work of any user. */
export const isAnyWorkKept = () => storage.keys('sessionStorage').some((key) => key.startsWith(PREFIX))

/**
 * Loads the signed-in user if the session storage contains kept work. Call this before the functions below,
 * because they only find the work of the signed-in user.
 */
export async function loadWorkOwner(): Promise<void> {
  if (isAnyWorkKept()) await owner.find()
}

/** Returns the ids of all kept work of the signed-in user. */
export function getKeptWorkIds(): string[] {
  return storage.keys('sessionStorage').flatMap((key) => {
    const parts = key.startsWith(PREFIX) && parseJson(key.slice(PREFIX.length))
    return Array.isArray(parts) && parts[0] === owner.id() ? String(parts[1]) : []
  })
}

export function isWorkKept(id: string): boolean {
  const key = keyOf(id)
  return key !== undefined && storage.get(key, 'sessionStorage') !== null
}

/**
 * Removes kept work from the session storage and returns its text, so that the caller can restore the text.
 * Returns undefined if the saved text was changed elsewhere in the meantime: the newer text stays, and
 * `addToUndoHistory` can make the kept text available by undo. A message tells the user what has happened.
 */
export function takeKeptWork(
  id: string,
  name: string,
  savedText?: string,
  addToUndoHistory?: (text: string) => void,
): string | undefined {
  const key = keyOf(id)
  const kept = key && parseJson(storage.get(key, 'sessionStorage'))
  deleteKeptWork({ id })
  // There is nothing to restore: the service has saved the text, although the request seemed to fail.
  if (!isKeptWork(kept) || kept.text === savedText) return undefined
  if (savedText !== undefined && !kept.replaces.includes(hashOf(savedText))) {
    addToUndoHistory?.(kept.text)
    const notice = addToUndoHistory ? 'unsaved.changedElsewhere' : 'unsaved.changedMeanwhile'
    return void message.warning(t(notice, { name }), TOAST_SECONDS)
  }
  void message.success(t('unsaved.putBack', { name }), TOAST_SECONDS)
  return kept.text
}
