import { limitAsync } from 'es-toolkit'
import { useElementsStore } from '@/automation/elements/elements-store'
import { closeRecorder, hideRecorder, showRecorderAgain } from '@/automation/picking/recorder'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { insertGroup, staysInFlow } from '@/automation/project/editing/insertion'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { reportFailure } from '@/foundation/page/failures'
import { guardUnsaved } from '@/foundation/page/unsaved'
import { windowManager } from '@/foundation/platform/platform'
import { confirm, globalLoading, message } from '@/ui'
import { hasWorked, saveRobot } from '../save-robot'
import { recordedAtoms, type PlannedAtom } from './recorded-atoms'

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    'record-save': [recorded: unknown]
  }
}

/** More would only queue in the browser, and the last of a long recording time out there. */
const ELEMENTS_AT_ONCE = 3

const askToRetry = () =>
  confirm({
    title: t('record.stepsNotAdded'),
    okText: t('robotList.retry'),
    cancelText: t('cancel'),
    wrapClassName: 'above-loading',
  })

/** Answers whether they stand in the flow. */
async function addGroup(atoms: readonly PlannedAtom[]): Promise<boolean> {
  const flow = useFlowStore()
  const library = useElementsStore()
  const addElement = limitAsync(library.addNewElement, ELEMENTS_AT_ONCE)
  const elements = new Map<PlannedAtom, Awaited<ReturnType<typeof addElement>>>()
  const fill = (atom: PlannedAtom) => {
    const { key, values, elementKey } = atom
    const made = elements.get(atom)
    const element = made && { [elementKey]: [{ type: 'element', value: made.name, data: made.elementId }] }
    return { key, values: { ...values, ...element } }
  }

  do {
    const missing = atoms.filter((atom) => !elements.has(atom))
    const making = missing.map(async (atom) => elements.set(atom, await addElement(atom.element)))
    // In an older flow than is stored by now, the steps would give way with it.
    const newest = useSavingStore().findNewer()
    if (!(await staysInFlow(Promise.allSettled([newest, ...making])))) return false
    void library.load()
    // Rows without any element would be nothing of what was recorded.
    if (elements.size === 0 || !(await hasWorked(insertGroup(atoms.map(fill))))) continue

    // What the user records or adds next belongs behind these steps, not before them.
    const groupEnd = flow.activeId && flow.getPartnerId(flow.activeId)
    if (groupEnd) flow.selectBlock(groupEnd)
    const failed = atoms.flatMap((atom, index) => (elements.has(atom) ? [] : index + 1))
    if (failed.length > 0) void message.error(t('record.elementsFailed', { steps: failed.join(', ') }))
    return true
  } while (await askToRetry())
  return false
}

/** Turns what the recorder has sent into elements of the library, and a group of atoms that act on them. */
export async function handleRecordSave(recorded: unknown): Promise<void> {
  const atoms = Array.isArray(recorded) ? recordedAtoms(recorded) : []
  if (atoms.length === 0) return closeRecorder()
  void windowManager.showWindow()
  hideRecorder()
  void saveRobot()
  // Keeps the user at the row and in the process that the recording is meant for.
  globalLoading.open({ msg: t('record.makingAtoms') })
  const stopGuarding = guardUnsaved({ isDirty: () => true })
  const stopListening = onPageEvent('signingInAgain', showRecorderAgain)
  const isAdded = await addGroup(atoms).catch(reportFailure)
  stopListening()
  stopGuarding()
  globalLoading.close()
  if (isAdded) closeRecorder()
  else showRecorderAgain()
}
