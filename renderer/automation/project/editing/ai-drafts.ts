import { until } from '@vueuse/core'
import {
  checkDraftKeys,
  getDraftForbiddenKeys,
  parseAiDraft,
  type DraftAtom,
} from '@/automation/flow/ai-draft'
import { createTurns } from '@/foundation/helpers/turns'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { useAtomMetaStore } from '../document/atom-meta-store'
import { useFlowStore } from '../document/flow-store'
import { useProcessStore } from '../document/process-store'
import { insertAtom } from './insertion'
import { deleteAtoms } from './removal'

/** All of a draft or, with a word to the user, nothing. */
function acceptedAtoms(payload: unknown): DraftAtom[] | undefined {
  const draft = parseAiDraft(payload)
  if (!draft.ok) {
    console.warn(draft.detail)
    return void message.error(t(`aiDraft.reject.${draft.errorKey}`))
  }
  if (!useFlowStore().loadedNodes) return void message.warning(t('aiDraft.noProject'))

  const offered = useAtomMetaStore().atomicTreeDataFlat.map(({ key }) => key)
  const { ok, unknownKeys, forbiddenKeys } = checkDraftKeys(draft.atoms, offered, getDraftForbiddenKeys())
  if (ok) return draft.atoms
  const keys = [...unknownKeys, ...forbiddenKeys].join(', ')
  return void message.error(t('aiDraft.reject.unknownKeys', { keys }))
}

const inTurn = createTurns()

async function insertDraft(atoms: readonly DraftAtom[], processId: string): Promise<number> {
  let count = 0
  for (const { key, ...naming } of atoms) {
    // Marked in the step that inserts it, so that no undo leaves it there as if confirmed.
    const details = { ...naming, pendingConfirm: true }
    const isShown = useProcessStore().activeProcessId === processId
    if (!isShown || !(await insertAtom(key, useFlowStore().nodes.length, details).catch(console.warn))) {
      void message.error(t('aiDraft.insertAborted', { key }))
      break
    }
    count++
  }
  if (count > 0) void message.success(t('aiDraft.inserted', { count }))
  return count
}

/** Appends the drafted atoms to the active process, one draft after the other, and answers how many. */
export async function receiveAiDraftPayload(payload: unknown): Promise<number> {
  const process = useProcessStore()
  await until(() => process.activeProcess?.isLoading).not.toBeTruthy()
  const { activeProcessId } = process
  const atoms = acceptedAtoms(payload)
  return atoms ? inTurn(() => insertDraft(atoms, activeProcessId)) : 0
}

export const confirmDraftAtom = (id: string) => useFlowStore().setNodeFlag([id], 'pendingConfirm', false)

export function rejectDraftAtom(id: string): void {
  if (useFlowStore().rowOf(id)?.pendingConfirm) deleteAtoms([id])
}
