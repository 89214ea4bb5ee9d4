import { until } from '@vueuse/core'
import {
  checkDraftKeys,
  getDraftForbiddenKeys,
  parseAiDraft,
  type DraftAtom,
} from '@/automation/flow/ai-draft'
import { createRequestQueue } from '@/foundation/helpers/request-queue'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { useAtomMetaStore } from '../document/atom-meta-store'
import { useFlowStore } from '../document/flow-store'
import { useProcessStore } from '../document/process-store'
import { insertAtom } from './insertion'
import { deleteAtoms } from './removal'

/**
 * Returns the actions of an AI draft, which a language model has proposed in the chat. If one of them can't
 * be inserted, shows a message and returns undefined.
 */
function readDraftAtoms(payload: unknown): DraftAtom[] | undefined {
  const draft = parseAiDraft(payload)
  if (!draft.ok) {
    console.warn(draft.detail)
    return void message.error(t(`aiDraft.reject.${draft.errorKey}`))
  }
  if (!useFlowStore().loadedNodes) return void message.warning(t('aiDraft.noProject'))

  const availableKeys = useAtomMetaStore().atomicTreeDataFlat.map(({ key }) => key)
  const { ok, unknownKeys, forbiddenKeys } = checkDraftKeys(
    draft.atoms,
    availableKeys,
    getDraftForbiddenKeys(),
  )
  if (ok) return draft.atoms
  const keys = [...unknownKeys, ...forbiddenKeys].join(', ')
  return void message.error(t('aiDraft.reject.unknownKeys', { keys }))
}

const enqueue = createRequestQueue()

async function insertDraft(atoms: readonly DraftAtom[], processId: string): Promise<number> {
  let count = 0
  for (const { key, ...naming } of atoms) {
    // Insert the action and mark it as not yet accepted in a single undo step. Otherwise, undo could remove
    // only the mark, and the action would seem to be accepted.
    const details = { ...naming, pendingConfirm: true }
    const isActive = useProcessStore().activeProcessId === processId
    if (!isActive || !(await insertAtom(key, useFlowStore().nodes.length, details).catch(console.warn))) {
      void message.error(t('aiDraft.insertAborted', { key }))
      break
    }
    count++
  }
  if (count > 0) void message.success(t('aiDraft.inserted', { count }))
  return count
}

/**
 * Appends an AI draft to the active flow: actions that a language model has proposed in the chat. If several
 * drafts arrive, they are inserted one after another. Resolves to the number of inserted actions.
 */
export async function receiveAiDraftPayload(payload: unknown): Promise<number> {
  const process = useProcessStore()
  await until(() => process.activeProcess?.isLoading).not.toBeTruthy()
  const { activeProcessId } = process
  const atoms = readDraftAtoms(payload)
  return atoms ? enqueue(() => insertDraft(atoms, activeProcessId)) : 0
}

export const confirmDraftAtom = (id: string) => useFlowStore().setNodeFlag([id], 'pendingConfirm', false)

export function rejectDraftAtom(id: string): void {
  if (useFlowStore().rowOf(id)?.pendingConfirm) deleteAtoms([id])
}
