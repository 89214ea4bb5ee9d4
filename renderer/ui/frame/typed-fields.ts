import { parseJson } from '@/foundation/helpers/parse-json'
import { findOwner, hasWork, takeWork, type Work } from '@/foundation/page/kept-work'
import { useModal, useOpenedModals, type OpenedModal } from '@/foundation/page/modals'
import { guardUnsaved } from '@/foundation/page/unsaved'
import { useEventListener } from '@vueuse/core'
import { cloneDeep, isEmptyObject, isEqual, isPlainObject, mapValues, pickBy } from 'es-toolkit'
import { onMounted, shallowRef, toRaw } from 'vue'

interface TypedFields {
  fields(): object | undefined
  /** The dialog's, as the user knows it. */
  name(): string
  /** Tells the dialog from all others, where its kind and its properties don't. */
  id?: string
  /** What must never be written down. */
  isSecret?(): boolean
}

/** False for what a text can't hold, such as a file. */
function isData(value: unknown): boolean {
  if (Array.isArray(value)) return value.every(isData)
  if (typeof value !== 'object' || value === null) return true
  return isPlainObject(value) && Object.values(value).every(isData)
}

/** What a modal asks for may belong to what the one below it shows. */
function idOf(modal: Pick<OpenedModal, 'id'>): string {
  const upToIt = useOpenedModals().filter(({ id, visible }) => visible && id <= modal.id)
  return JSON.stringify(upToIt.map(({ kind, props }) => [kind, props]))
}

/**
 * Looks after what is typed into a modal, until that closes: no way out takes it along without a word, and what was
 * typed when the page had to go is there again when the same account opens the same modal.
 */
export function guardTypedFields({ fields, name, isSecret, id: ownId }: TypedFields): void {
  const modal = useModal()
  const id = ownId ?? idOf(modal)
  /** As they were before the user touched anything. What the dialog fills in by itself until then was not typed. */
  const before = shallowRef<Record<string, unknown>>()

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

  function toKeep(): Work[] {
    if (!isTyped()) return []
    const data = isSecret?.() ? {} : pickBy(typed(), isData)
    return [{ id, name: name(), text: isEmptyObject(data) ? undefined : JSON.stringify(data) }]
  }

  async function putBack(): Promise<void> {
    await findOwner()
    const now = fields()
    if (!now || !modal.visible || !hasWork(id)) return
    const kept = parseJson(takeWork(id, name()) ?? null)
    noteTouch()
    if (isPlainObject(kept)) Object.assign(now, kept, typed())
  }

  modal.isTyped = isTyped
  useEventListener(window, ['pointerdown', 'keydown', 'input'], noteTouch, { capture: true })
  guardUnsaved({
    isDirty: isTyped,
    // What is being sent may lead to another screen by itself.
    settle: (way) => (way === 'screen' && modal.isSending) || undefined,
    toKeep,
  })
  onMounted(putBack)
}
