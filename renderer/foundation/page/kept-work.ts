import { isPlainObject, isString, partition, uniq } from 'es-toolkit'
import { parseJson } from '../helpers/parse-json'
import { t } from '../i18n/i18n'
import { storage } from '../platform/storage'
import { message } from './feedback'

const PREFIX = 'unsaved '
const TOAST_SECONDS = 10

/** Something unsaved that can wait in this window until its owner comes back to it. */
export interface Work {
  /** Tells it from all other work of its owner. */
  id: string
  /** As the user knows it. */
  name: string
  /** What the user opens again to find it, if that is something else. */
  place?: string
  /** Nothing where it can't wait, or must not. */
  text?: string
  /** For what takes the place of a stored text: all that the service may hold by now. */
  storedTexts?: string[]
}

interface KeptWork {
  text: string
  /** Marks of the texts that it may replace: any other was written by someone else since. */
  replaces: string[]
}

/** One account in one workspace. */
interface Owner {
  /** Nothing while it isn't known. */
  id(): string | undefined
  find(): Promise<unknown>
}

let owner: Owner = { id: () => undefined, find: async () => undefined }

/** The main page hands over to whom its work belongs. */
export function keepFor(pageOwner: Owner): void {
  owner = pageOwner
}

/** Tells long texts apart where there is no room for them. */
function markOf(text: string): string {
  let [one, other] = [0x811c9dc5, 0x1b873593]
  for (let index = 0; index < text.length; index++) {
    const unit = text.charCodeAt(index)
    one = Math.imul(one ^ unit, 0x01000193)
    other = Math.imul(other ^ unit, 0x85ebca6b)
  }
  return [text.length, one, other].join()
}

const isKept = (value: unknown): value is KeptWork =>
  isPlainObject(value) && isString(value.text) && Array.isArray(value.replaces)

function keyOf(id: string): string | undefined {
  const ownerId = owner.id()
  return ownerId && PREFIX + JSON.stringify([ownerId, id])
}

/** Answers whether all of it is kept. */
export function keepWork({ id, text, storedTexts = [] }: Work): boolean {
  const key = keyOf(id)
  if (!key || text === undefined) return false
  const kept: KeptWork = { text, replaces: storedTexts.map(markOf) }
  try {
    storage.set(key, JSON.stringify(kept), 'sessionStorage')
    return true
  } catch {
    // There is no room left.
    storage.remove(key, 'sessionStorage')
    return false
  }
}

export function dropWork({ id }: Pick<Work, 'id'>): void {
  const key = keyOf(id)
  if (key) storage.remove(key, 'sessionStorage')
}

/** Keeps what it can, and answers what to tell the user. */
export function keepAll(works: readonly Work[]): string {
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

/** For whichever owner. */
export const isAnythingKept = () => storage.keys('sessionStorage').some((key) => key.startsWith(PREFIX))

/** Only the owner's own work is given out, so the owner has to be known by then. */
export async function findOwner(): Promise<void> {
  if (isAnythingKept()) await owner.find()
}

/** Of all that waits for the owner. */
export function keptIds(): string[] {
  return storage.keys('sessionStorage').flatMap((key) => {
    const parts = key.startsWith(PREFIX) && parseJson(key.slice(PREFIX.length))
    return Array.isArray(parts) && parts[0] === owner.id() ? String(parts[1]) : []
  })
}

export function hasWork(id: string): boolean {
  const key = keyOf(id)
  return key !== undefined && storage.get(key, 'sessionStorage') !== null
}

/**
 * The kept text, once, for the caller to put in its place, which is that of the stored text if there is one. Tells
 * the user what becomes of it. Where the stored text is newer, `putBehind` can still leave it within reach of undo.
 */
export function takeWork(
  id: string,
  name: string,
  storedText?: string,
  putBehind?: (text: string) => void,
): string | undefined {
  const key = keyOf(id)
  const kept = key && parseJson(storage.get(key, 'sessionStorage'))
  dropWork({ id })
  // The save that was refused had arrived all the same.
  if (!isKept(kept) || kept.text === storedText) return undefined
  if (storedText !== undefined && !kept.replaces.includes(markOf(storedText))) {
    putBehind?.(kept.text)
    const notice = putBehind ? 'unsaved.changedElsewhere' : 'unsaved.changedMeanwhile'
    return void message.warning(t(notice, { name }), TOAST_SECONDS)
  }
  void message.success(t('unsaved.putBack', { name }), TOAST_SECONDS)
  return kept.text
}
