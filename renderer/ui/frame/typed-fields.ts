import { parseJson } from '@/foundation/helpers/parse-json'
import {
  determineUnsavedWorkOwner,
  getStoredUnsavedWorkIds,
  takeStoredUnsavedWork,
  type UnsavedWork,
} from '@/foundation/page/stored-unsaved-work'
import { useModal, type EditedRecord } from '@/foundation/page/modals'
import { registerUnsavedWork } from '@/foundation/page/unsaved-work'
import { useEventListener } from '@vueuse/core'
import { cloneDeep, isEmptyObject, isEqual, isPlainObject, mapValues, pickBy } from 'es-toolkit'
import { onMounted, shallowRef, toRaw } from 'vue'

interface TypedFields {
  fields(): object | undefined
  /** Returns the title of the dialog. Messages about unsaved values mention this title. */
  name(): string
  /**
   * Identifies what the user edits, such as the id of a robot. Not needed if the dialog uses
   * `useModalRequest`, which receives the same id.
   */
  record?: EditedRecord
  /** Returns whether the fields contain a secret, such as a password. Secrets must never be stored. */
  isSecret?(): boolean
}

/**
 * Marks the value of a single field as secret. The user is still asked before this value is lost, but the
 * value is never written to the session storage.
 */
export class Secret {
  constructor(readonly value: unknown) {}
}

/**
 * Returns whether a value can be stored as JSON. This isn't the case for files and for values that are marked
 * as `Secret`.
 */
function isData(value: unknown): boolean {
  if (Array.isArray(value)) return value.every(isData)
  if (typeof value !== 'object' || value === null) return true
  return isPlainObject(value) && Object.values(value).every(isData)
}

/**
 * Converts the value of a field to JSON. The value is wrapped in an object, because an empty field may have
 * the value undefined, for which `JSON.stringify` returns no text.
 */
const toJson = (value: unknown) => JSON.stringify({ value })

function fromJson(text: string): unknown {
  const parsed = parseJson(text)
  return isPlainObject(parsed) ? parsed.value : undefined
}

/**
 * Protects the values that a user types into a dialog or drawer. The user is asked before these values are
 * lost. If the session expires, the values are kept in the session storage, and appear again when the same
 * user opens the same dialog for the same robot or other record.
 */
export function protectTypedFields({ fields, name, isSecret, record: ownRecord }: TypedFields): void {
  const modal = useModal()
  const record = ownRecord ?? modal.record ?? null
  const isNew = typeof record === 'object'
  /**
   * The values of the fields when the user clicked or pressed a key for the first time. Earlier changes were
   * made by the dialog itself, and don't count as typed by the user.
   */
  const initialValues = shallowRef<Record<string, unknown>>()

  const idOf = (field: string) => JSON.stringify([modal.kind, record, field])

  /**
   * Returns the names of the fields whose typed values were kept in the session storage. The names are read
   * from there and not from `fields()`, because `fields()` may not contain empty fields.
   */
  const keptFields = () =>
    getStoredUnsavedWorkIds().flatMap((id) => {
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
    // While the dialog is closing, its fields still contain the typed values, but these are already saved or
    // discarded.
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
    await determineUnsavedWorkOwner()
    const values = fields()
    if (!values || !modal.visible) return
    const kept = keptFields()
    if (kept.length === 0) return
    rememberInitialValues()
    for (const field of kept) {
      const text = takeStoredUnsavedWork(
        idOf(field),
        name(),
        isNew ? undefined : toJson(initialValues.value?.[field]),
      )
      // Don't overwrite a value that the user has typed since the dialog was opened.
      if (text !== undefined && !(field in typedValues())) Object.assign(values, { [field]: fromJson(text) })
    }
  }

  modal.hasUnsavedInput = isTyped
  useEventListener(window, ['pointerdown', 'keydown', 'input'], rememberInitialValues, { capture: true })
  registerUnsavedWork({
    isDirty: isTyped,
    // While a request of this dialog is in progress, don't ask the user before another screen opens, because
    // the request itself may open this screen.
    saveOrAsk: (way) => (way === 'screen' && modal.isSending) || undefined,
    getWorkToKeep: () => Object.entries(typedValues()).map(([field, value]) => toWork(field, value)),
  })
  onMounted(restoreKeptValues)
}
