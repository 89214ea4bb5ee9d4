import type { ValueItem } from '@/api/console/atoms'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { openDataPickWindow } from '../picking/data-pick-window'
import { parseElementData } from '../picking/element-data'
import { usePickStore } from '../picking/pick-store'
import { useProcessStore } from '../project/document/process-store'
import { useVariableStore } from '../project/document/variable-store'
import { elementPickModal } from './dialog/pick-modals'
import { repick } from './dialog/repick'
import { useElementsStore } from './elements-store'

interface NewPick {
  type?: string
  /**
   * The type of the parameter for which the user selects an element, such as `WinPick` for an element of a
   * desktop program.
   */
  mode?: string
  /**
   * The group in which the new element is saved. By default, this is the group of the application to which
   * the element belongs.
   */
  groupName?: string
  isContinue?: boolean
}

/**
 * Lets the user select an element on the screen and save it. Resolves to a reference to the saved element. If
 * the user continues with more elements, resolves to a reference to the last one, or to undefined if the user
 * cancels the last selection.
 */
export async function pickElement({ type, mode, ...options }: NewPick = {}): Promise<ValueItem | undefined> {
  const picker = usePickStore()
  const isStillOpen = useProcessStore().createOpenCheck()
  const globals = useVariableStore().globalVariableList
  const picked = picker.isPicking ? undefined : await picker.startPick(type, { mode, globals })
  if (!picked || !isStillOpen()) return undefined
  const saved = await elementPickModal.open({ ...options, element: useElementsStore().createDraft(picked) })
  return saved?.picksNext ? pickElement(options) : saved?.reference
}

/**
 * Opens the editor for a saved element. With `picksFirst`, the user first selects the element on the screen
 * again. Resolves to a reference to the saved element. An element of another robot is saved as a new element
 * of this robot.
 */
export async function editElement(id: string, { picksFirst = false } = {}): Promise<ValueItem | undefined> {
  const library = useElementsStore()
  const process = useProcessStore()
  const isStillOpen = process.createOpenCheck()
  const detail = await library.getDetail(id).catch(rethrowUnlessReported)
  if (!detail || !isStillOpen()) return undefined
  const own = library.find(id)
  if ((own ?? detail).commonSubType === 'batch') {
    return openDataPickWindow({ robotId: process.project.id, id, noEmit: own !== undefined })
  }
  const { elementData, ...fields } = detail
  // If the stored data is damaged, open the editor with empty data, so that the user can select the element
  // on the screen again.
  const stored = { ...fields, data: parseElementData(elementData) ?? { app: '', type: '' } }
  const element = picksFirst ? await repick(stored) : stored
  if (element === undefined || !isStillOpen()) return undefined
  return (await elementPickModal.open({ element: element ?? stored }))?.reference
}
