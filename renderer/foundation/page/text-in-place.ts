import { onMounted, onScopeDispose } from 'vue'
import { message } from './feedback'
import { findOwner, hasWork, keepAll, takeWork, type Work } from './kept-work'
import { guardUnsaved, type Unsaved } from './unsaved'

interface TextInPlace {
  /** Names the record and the text. */
  id(): string
  /** The text's, as the user knows it. */
  name(): string
  stored(): string
  /** What the user has written and the service has not taken. */
  unsaved(): string | undefined
  /** Sends what stands in the open field, or waits until that is done. */
  send(): Promise<unknown>
  /** Opens the field with what was written before. */
  putBack(text: string): void
}

/** Looks after a text that is edited where it stands, and sent as soon as its field is left. */
export function guardTextInPlace({ id, name, stored, unsaved, send, putBack }: TextInPlace): void {
  const shownRecord = () => ({ id: id(), name: name(), storedTexts: [stored()] })
  /** Once the screen has gone: by the time of an answer, another record may be the shown one. */
  let leftRecord: ReturnType<typeof shownRecord> | undefined

  function toKeep(): Work[] {
    const record = leftRecord ?? shownRecord()
    const text = unsaved()
    return text === undefined || record.storedTexts.includes(text) ? [] : [{ ...record, text }]
  }
  const isDirty = () => toKeep().length > 0

  const entry: Unsaved = {
    isDirty,
    async settle(way) {
      // The screen may go before the answer is there.
      if (way === 'screen') return true
      await send()
      return undefined
    },
    toKeep,
  }
  guardUnsaved(entry)

  onMounted(async () => {
    await findOwner()
    const text = hasWork(id()) ? takeWork(id(), name(), stored()) : undefined
    if (text !== undefined) putBack(text)
  })

  onScopeDispose(async () => {
    leftRecord = shownRecord()
    if (!isDirty()) return
    // The page may have to go before the answer is there, too.
    const stop = guardUnsaved(entry)
    await send()
    stop()
    if (isDirty()) void message.warning(keepAll(toKeep()))
  })
}
