import { storage } from '../platform/storage'

const NOTE_KEY = 'noteForNextPage'

/**
 * Stores a message to the user, which the next page in this window will show. Use this if the current page is
 * about to close: the user couldn't read the message here any more.
 */
export function saveMessageForNextPage(text: string): void {
  try {
    storage.set(NOTE_KEY, text, 'sessionStorage')
  } catch (error) {
    console.warn('The storage is full', error)
  }
}

export function takeMessageOfLastPage(): string | null {
  const note = storage.get(NOTE_KEY, 'sessionStorage')
  storage.remove(NOTE_KEY, 'sessionStorage')
  return note
}
