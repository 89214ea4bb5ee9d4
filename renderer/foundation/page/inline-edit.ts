import { onMounted, onScopeDispose } from 'vue'
import { message } from './feedback'
import { loadWorkOwner, isWorkKept, keepAllWork, takeKeptWork, type UnsavedWork } from './kept-work'
import { registerUnsavedWork, type UnsavedWorkSource } from './unsaved-work'

interface InlineEdit {
  /** Returns an id that identifies the record and the edited text. */
  id(): string
  /** Returns the name of the edited text for messages to the user. */
  name(): string
  stored(): string
  /**
   * Returns the text that the user has typed and the service hasn't saved yet, or undefined if there is none.
   */
  unsaved(): string | undefined
  /** Saves the text of the open input field, or waits until a running request has finished. */
  send(): Promise<unknown>
  /** Opens the input field again, with the unsaved text that was typed before the session expired. */
  putBack(text: string): void
}

/**
 * Prevents the loss of a text that is edited inline: the text turns into an input field, and is saved as soon
 * as this field loses the focus. If the session expires before that, the typed text is kept and restored
 * later.
 */
export function guardInlineEdit({ id, name, stored, unsaved, send, putBack }: InlineEdit): void {
  const currentRecord = () => ({ id: id(), name: name(), storedTexts: [stored()] })
  /**
   * The edited record, set when the component is unmounted. When the service responds later, `id()` and
   * `name()` may already return the values of another record.
   */
  let recordAtUnmount: ReturnType<typeof currentRecord> | undefined

  function getWorkToKeep(): UnsavedWork[] {
    const record = recordAtUnmount ?? currentRecord()
    const text = unsaved()
    return text === undefined || record.storedTexts.includes(text) ? [] : [{ ...record, text }]
  }
  const isDirty = () => getWorkToKeep().length > 0

  const entry: UnsavedWorkSource = {
    isDirty,
    async saveOrAsk(way) {
      // The user can open another screen at once, because the request continues in the background.
      if (way === 'screen') return true
      await send()
      return undefined
    },
    getWorkToKeep,
  }
  registerUnsavedWork(entry)

  onMounted(async () => {
    await loadWorkOwner()
    const text = isWorkKept(id()) ? takeKeptWork(id(), name(), stored()) : undefined
    if (text !== undefined) putBack(text)
  })

  onScopeDispose(async () => {
    recordAtUnmount = currentRecord()
    if (!isDirty()) return
    // Register the text as unsaved until the request has finished, because the page may also be closed before
    // that.
    const stop = registerUnsavedWork(entry)
    await send()
    stop()
    if (isDirty()) void message.warning(keepAllWork(getWorkToKeep()))
  })
}
