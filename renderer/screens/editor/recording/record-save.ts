import { limitAsync } from 'es-toolkit'
import { useElementsStore } from '@/automation/elements/elements-store'
import { closeRecorder, hideRecorder, showRecorderAgain } from '@/automation/picking/recorder'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { insertAtomsAsGroup, isFlowStillActiveAfter } from '@/automation/project/editing/insertion'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { reportFailure } from '@/foundation/page/failures'
import { registerUnsavedWork } from '@/foundation/page/unsaved-work'
import { windowManager } from '@/foundation/platform/platform'
import { confirm, globalLoading, message } from '@/ui'
import { hasSucceeded, saveRobot } from '../save-robot'
import { convertRecordedStepsToAtoms, type PlannedAtom } from './recorded-atoms'

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    'record-save': [recorded: unknown]
  }
}

/**
 * Maximum number of elements that are sent to the server at the same time. If there were more requests, the
 * browser would delay the last ones until they time out.
 */
const ELEMENTS_AT_ONCE = 3

const askToRetry = () =>
  confirm({
    title: t('record.stepsNotAdded'),
    okText: t('robotList.retry'),
    cancelText: t('cancel'),
    wrapClassName: 'above-loading',
  })

/**
 * Stores the buttons, fields and other elements that the user has clicked during a recording. Then inserts
 * the recorded actions into the flow as a group. Resolves to whether the actions were inserted.
 */
async function addGroup(atoms: readonly PlannedAtom[]): Promise<boolean> {
  const flow = useFlowStore()
  const library = useElementsStore()
  const addElement = limitAsync(library.addNewElement, ELEMENTS_AT_ONCE)
  const elements = new Map<PlannedAtom, Awaited<ReturnType<typeof addElement>>>()
  const withElement = (atom: PlannedAtom) => {
    const { key, values, elementParameterKey } = atom
    const storedElement = elements.get(atom)
    const element = storedElement && {
      [elementParameterKey]: [{ type: 'element', value: storedElement.name, data: storedElement.elementId }],
    }
    return { key, values: { ...values, ...element } }
  }

  do {
    const missing = atoms.filter((atom) => !elements.has(atom))
    const requests = missing.map(async (atom) => elements.set(atom, await addElement(atom.element)))
    // Before the insertion, load the newest version of the flow, in case it was changed on another computer.
    // If this version arrived after the insertion, it would overwrite the inserted actions.
    const newest = useSavingStore().checkForNewerVersions()
    if (!(await isFlowStillActiveAfter(Promise.allSettled([newest, ...requests])))) return false
    void library.load()
    // The recorded actions are useless if none of their elements could be stored, so don't insert them.
    // `continue` jumps to the condition of the loop, which asks the user whether to try again.
    if (elements.size === 0 || !(await hasSucceeded(insertAtomsAsGroup(atoms.map(withElement))))) continue

    // Select the end of the new group, so that the next action or recording is inserted below the group.
    const groupEnd = flow.activeId && flow.getPartnerId(flow.activeId)
    if (groupEnd) flow.selectBlock(groupEnd)
    const failed = atoms.flatMap((atom, index) => (elements.has(atom) ? [] : index + 1))
    if (failed.length > 0) void message.error(t('record.elementsFailed', { steps: failed.join(', ') }))
    return true
  } while (await askToRetry())
  return false
}

/**
 * Called when the user has finished recording. Inserts the recorded actions as a group into the open flow.
 */
export async function handleRecordSave(recorded: unknown): Promise<void> {
  const atoms = Array.isArray(recorded) ? convertRecordedStepsToAtoms(recorded) : []
  if (atoms.length === 0) return closeRecorder()
  void windowManager.showWindow()
  hideRecorder()
  void saveRobot()
  // The loading mask covers the window, so that the user can't select another row or flow before the recorded
  // actions are inserted.
  globalLoading.open({ msg: t('record.makingAtoms') })
  const stopGuarding = registerUnsavedWork({ isDirty: () => true })
  const stopListening = onPageEvent('signingInAgain', showRecorderAgain)
  const isAdded = await addGroup(atoms).catch(reportFailure)
  stopListening()
  stopGuarding()
  globalLoading.close()
  if (isAdded) closeRecorder()
  else showRecorderAgain()
}
