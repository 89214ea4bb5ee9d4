import { onMounted, onScopeDispose } from 'vue'
import { message } from './feedback'
import {
  determineUnsavedWorkOwner,
  isUnsavedWorkStored,
  storeAndReportUnsavedWork,
  takeStoredUnsavedWork,
  type UnsavedWork,
} from './stored-unsaved-work'
import { registerUnsavedWork, type UnsavedWorkSource } from './unsaved-work'

interface InlineEdit {
  /** Returns an id of the text that the user edits, such as the description of a certain robot. */
  id(): string
  /** Returns the name of the edited text, such as "Description". Messages to the user contain this name. */
  name(): string
  stored(): string
  /** Returns the text that the user has typed, or undefined if this text has already been saved. */
  unsaved(): string | undefined
  /**
   * Saves the typed text. If a request that saves it is already running, waits until this request has ended.
   */
  send(): Promise<unknown>
  /** Opens the input field with a text that the user had typed, but not saved, before the session expired. */
  putBack(text: string): void
}

/**
 * Some texts are edited directly on the page: after a click, the text becomes an input field, and is saved
 * when this field loses the focus. This function makes sure that the typed text isn't lost if the session
 * expires before it was saved.
 */
export function guardInlineEdit({ id, name, stored, unsaved, send, putBack }: InlineEdit): void {
  const currentRecord = () => ({ id: id(), name: name(), storedTexts: [stored()] })
  /**
   * The id, the name and the saved text at the time when the Vue component was unmounted. The typed text may
   * still be saved after that, but `id()` and `name()` may then already belong to another text.
   */
  let recordAtUnmount: ReturnType<typeof currentRecord> | undefined

  function getWorkToKeep(): UnsavedWork[] {
    const record = recordAtUnmount ?? currentRecord()
    const text = unsaved()
    return text === undefined || record.storedTexts.includes(text) ? [] : [{ ...record, text }]
  }
  const isDirty = () => getWorkToKeep().length > 0

  const source: UnsavedWorkSource = {
    isDirty,
    async saveOrAsk(exit) {
      // If the user only opens another route, there is no need to wait: the page stays open, and saves the
      // text in the background.
      if (exit === 'screen') return true
      await send()
      return undefined
    },
    getWorkToKeep,
  }
  registerUnsavedWork(source)

  onMounted(async () => {
    await determineUnsavedWorkOwner()
    const text = isUnsavedWorkStored(id()) ? takeStoredUnsavedWork(id(), name(), stored()) : undefined
    if (text !== undefined) putBack(text)
  })

  onScopeDispose(async () => {
    recordAtUnmount = currentRecord()
    if (!isDirty()) return
    // The text isn't saved yet, although its Vue component was unmounted. Register it as unsaved work until
    // the request has ended, because the user may close the page before that.
    const stop = registerUnsavedWork(source)
    await send()
    stop()
    if (isDirty()) void message.warning(storeAndReportUnsavedWork(getWorkToKeep()))
  })
}
