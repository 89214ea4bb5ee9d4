import { parseJson } from '@/foundation/helpers/parse-json'
import { loadWorkOwner, getKeptWorkIds, takeKeptWork, type UnsavedWork } from '@/foundation/page/kept-work'
import { useModal, type EditedRecord } from '@/foundation/page/modals'
import { registerUnsavedWork } from '@/foundation/page/unsaved-work'
import { useEventListener } from '@vueuse/core'
import { cloneDeep, isEmptyObject, isEqual, isPlainObject, mapValues, pickBy } from 'es-toolkit'
import { onMounted, shallowRef, toRaw } from 'vue'

interface TypedFields {
  fields(): object | undefined
  /** The title of the dialog, for messages about unsaved work. */
  name(): string
  /** The record that the typed values belong to. Needed only in a dialog that sends nothing itself. */
  record?: EditedRecord
  /** Whether the fields contain a secret, which must never be stored. */
  isSecret?(): boolean
}

/**
 * Marks the value of a single field as secret. The value counts as unsaved work like any other, but is never
 * stored.
 */
export class Secret {
  constructor(readonly value: unknown) {}
}

/** Returns false for a value that can't or must not be stored as JSON, such as a file or a `Secret`. */
function isData(value: unknown): boolean {
  if (Array.isArray(value)) return value.every(isData)
  if (typeof value !== 'object' || value === null) return true
  return isPlainObject(value) && Object.values(value).every(isData)
}

/**
 * Converts a value to JSON. The value of an empty field may be undefined, which is possible only inside an
 * object.
 */
const toJson = (value: unknown) => JSON.stringify({ value })

function fromJson(text: string): unknown {
  const parsed = parseJson(text)
  return isPlainObject(parsed) ? parsed.value : undefined
}

/**
 * Protects the values that a user types into a modal until the modal closes. If they would be lost, the user
 * is asked first. If the page has to close without asking, they are kept, and appear again when the same user
 * opens the modal for the same record. A field whose stored value has changed in the meantime keeps the new
 * value.
 */
export function protectTypedFields({ fields, name, isSecret, record: ownRecord }: TypedFields): void {
  const modal = useModal()
  const record = ownRecord ?? modal.record ?? null
  const isNew = typeof record === 'object'
  /**
   * The values before the user's first click or key. Values that the dialog has filled in until then don't
   * count as typed.
   */
  const initialValues = shallowRef<Record<string, unknown>>()

  const idOf = (field: string) => JSON.stringify([modal.kind, record, field])

  /**
   * Returns the names of the fields with kept values. The names come from the storage, because the record may
   * lack a field until the user types something into it.
   */
  const keptFields = () =>
    getKeptWorkIds().flatMap((id) => {
      const parts = parseJson(id)
      const field = Array.isArray(parts) ? String(parts.at(-1)) : ''
      return idOf(field) === id ? field : []
    })

  function rememberInitialValues(): void {
    const values = fields()
    if (values) initialValues.value ??= cloneDeep(mapValues({ ...values }, toRaw))
  }

  function typedValues(): Record<string, unknown> {
    const { value: untouched } = initialValues
    // While the modal closes, its fields still contain the values that were sent or discarded.
    if (!untouched || !modal.visible) return {}
    return pickBy({ ...fields() }, (value, field) => !isEqual(value, untouched[field]))
  }
  const isTyped = () => !isEmptyObject(typedValues())

  function toWork(field: string, value: unknown): UnsavedWork {
    const untouched = initialValues.value?.[field]
    const mayWait = record !== null && !isSecret?.() && isData([value, untouched])
    return {
      id: idOf(field),
      name: name(),
      text: mayWait ? toJson(value) : undefined,
      storedTexts: mayWait && !isNew ? [toJson(untouched)] : [],
    }
  }

  async function restoreKeptValues(): Promise<void> {
    await loadWorkOwner()
    const values = fields()
    if (!values || !modal.visible) return
    const kept = keptFields()
    if (kept.length === 0) return
    rememberInitialValues()
    for (const field of kept) {
      const text = takeKeptWork(idOf(field), name(), isNew ? undefined : toJson(initialValues.value?.[field]))
      // Don't overwrite a value that the user has typed since the dialog opened.
      if (text !== undefined && !(field in typedValues())) Object.assign(values, { [field]: fromJson(text) })
    }
  }

  modal.hasUnsavedInput = isTyped
  useEventListener(window, ['pointerdown', 'keydown', 'input'], rememberInitialValues, { capture: true })
  registerUnsavedWork({
    isDirty: isTyped,
    // While the modal is sending, another screen may open without a question, because the request itself may
    // open that screen.
    saveOrAsk: (way) => (way === 'screen' && modal.isSending) || undefined,
    getWorkToKeep: () => Object.entries(typedValues()).map(([field, value]) => toWork(field, value)),
  })
  onMounted(restoreKeptValues)
}
