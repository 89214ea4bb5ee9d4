import { limitAsync } from 'es-toolkit'
import { useElementsStore } from '@/automation/elements/elements-store'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { insertGroup, staysInFlow } from '@/automation/project/editing/insertion'
import { t } from '@/foundation/i18n/i18n'
import { reportFailure } from '@/foundation/page/failures'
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

async function addGroup(atoms: readonly PlannedAtom[]): Promise<void> {
  const flow = useFlowStore()
  const library = useElementsStore()
  const addElement = limitAsync(library.addNewElement, ELEMENTS_AT_ONCE)
  const making = Promise.allSettled(atoms.map(({ element }) => addElement(element)))
  if (!(await staysInFlow(making))) return
  const elements = await making
  void library.load()

  const filled = atoms.map(({ key, values, elementKey }, index) => {
    const made = elements[index]
    const element = made?.status === 'fulfilled' && {
      [elementKey]: [{ type: 'element', value: made.value.name, data: made.value.elementId }],
    }
    return { key, values: { ...values, ...element } }
  })
  // The recorder has gone with its steps by now.
  while (!(await hasWorked(insertGroup(filled)))) {
    if (!(await askToRetry())) return
  }
  // What the user records or adds next belongs behind these steps, not before them.
  const groupEnd = flow.activeId && flow.getPartnerId(flow.activeId)
  if (groupEnd) flow.selectNodes(groupEnd)

  const failed = elements.flatMap(({ status }, index) => (status === 'rejected' ? index + 1 : []))
  if (failed.length > 0) void message.error(t('record.elementsFailed', { steps: failed.join(', ') }))
}

/** Turns what the recorder has sent into elements of the library, and a group of atoms that act on them. */
export async function handleRecordSave(recorded: unknown): Promise<void> {
  const atoms = Array.isArray(recorded) ? recordedAtoms(recorded) : []
  if (atoms.length === 0) return
  void saveRobot()
  // Keeps the user at the row and in the process that the recording is meant for.
  globalLoading.open({ msg: t('record.makingAtoms') })
  await addGroup(atoms).catch(reportFailure)
  globalLoading.close()
}
