import { storage } from '../platform/storage'

const NOTE_KEY = 'noteForNextPage'

/** For a line that this page, which is about to go, has no time left to show. */
export function noteForNextPage(text: string): void {
  try {
    storage.set(NOTE_KEY, text, 'sessionStorage')
  } catch (error) {
    console.warn('The storage is full', error)
  }
}

export function takeNote(): string | null {
  const note = storage.get(NOTE_KEY, 'sessionStorage')
  storage.remove(NOTE_KEY, 'sessionStorage')
  return note
}
