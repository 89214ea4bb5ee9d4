import { parseJson } from '@/foundation/helpers/parse-json'
import { findOwner, keptIds, takeWork, type Work } from '@/foundation/page/kept-work'
import { useModal, type RecordName } from '@/foundation/page/modals'
import { guardUnsaved } from '@/foundation/page/unsaved'
import { useEventListener } from '@vueuse/core'
import { cloneDeep, isEmptyObject, isEqual, isPlainObject, mapValues, pickBy } from 'es-toolkit'
import { onMounted, shallowRef, toRaw } from 'vue'

interface TypedFields {
  fields(): object | undefined
  /** The dialog's, as the user knows it. */
  name(): string
  /** What a dialog that sends nothing by itself is about. */
  record?: RecordName
  /** What must never be written down. */
  isSecret?(): boolean
}

/** For a single field that must never be written down: it is unsaved like the others, but can't wait. */
export class Secret {
  constructor(readonly value: unknown) {}
}

/** False for what a text can't hold, such as a file, or must not. */
function isData(value: unknown): boolean {
  if (Array.isArray(value)) return value.every(isData)
  if (typeof value !== 'object' || value === null) return true
  return isPlainObject(value) && Object.values(value).every(isData)
}

/** An emptied field may hold nothing, which is no text by itself. */
const textOf = (value: unknown) => JSON.stringify({ value })

function valueIn(text: string): unknown {
  const parsed = parseJson(text)
  return isPlainObject(parsed) ? parsed.value : undefined
}

/**
 * Looks after what is typed into a modal, until that closes: no way out takes it along without a word, and what was
 * typed when the page had to go is there again when the same account opens the modal for the same record. A field that
 * was changed elsewhere meanwhile keeps what it holds then.
 */
export function guardTypedFields({ fields, name, isSecret, record: ownRecord }: TypedFields): void {
  const modal = useModal()
  const record = ownRecord ?? modal.record ?? null
  const isNew = typeof record === 'object'
  /** As they were before the user touched anything. What the dialog fills in by itself until then was not typed. */
  const before = shallowRef<Record<string, unknown>>()

  const idOf = (field: string) => JSON.stringify([modal.kind, record, field])

  /** The record may lack a field until something is typed into it. */
  const keptFields = () =>
    keptIds().flatMap((id) => {
      const parts = parseJson(id)
      const field = Array.isArray(parts) ? String(parts.at(-1)) : ''
      return idOf(field) === id ? field : []
    })

  function noteTouch(): void {
    const now = fields()
    if (now) before.value ??= cloneDeep(mapValues({ ...now }, toRaw))
  }

  function typed(): Record<string, unknown> {
    const { value: untouched } = before
    // What was sent or given up is still there while the modal leaves the screen.
    if (!untouched || !modal.visible) return {}
    return pickBy({ ...fields() }, (value, field) => !isEqual(value, untouched[field]))
  }
  const isTyped = () => !isEmptyObject(typed())

  function toWork(field: string, value: unknown): Work {
    const untouched = before.value?.[field]
    const mayWait = record !== null && !isSecret?.() && isData([value, untouched])
    return {
      id: idOf(field),
      name: name(),
      text: mayWait ? textOf(value) : undefined,
      storedTexts: mayWait && !isNew ? [textOf(untouched)] : [],
    }
  }

  async function putBack(): Promise<void> {
    await findOwner()
    const now = fields()
    if (!now || !modal.visible) return
    const kept = keptFields()
    if (kept.length === 0) return
    noteTouch()
    for (const field of kept) {
      const text = takeWork(idOf(field), name(), isNew ? undefined : textOf(before.value?.[field]))
      // What was typed since the dialog has opened is newer still.
      if (text !== undefined && !(field in typed())) Object.assign(now, { [field]: valueIn(text) })
    }
  }

  modal.isTyped = isTyped
  useEventListener(window, ['pointerdown', 'keydown', 'input'], noteTouch, { capture: true })
  guardUnsaved({
    isDirty: isTyped,
    // What is being sent may lead to another screen by itself.
    settle: (way) => (way === 'screen' && modal.isSending) || undefined,
    toKeep: () => Object.entries(typed()).map(([field, value]) => toWork(field, value)),
  })
  onMounted(putBack)
}
