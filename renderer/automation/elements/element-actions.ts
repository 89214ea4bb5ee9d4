import type { ValueItem } from '@/api/console/atoms'
import { ignoreTold } from '@/foundation/page/failures'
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
  /** The variable type of the parameter that asks. */
  mode?: string
  /** Else that of the element's application. */
  groupName?: string
  isContinue?: boolean
}

/** Picks an element and lets the user save it. Answers what was saved last. */
export async function pickElement({ type, mode, ...place }: NewPick = {}): Promise<ValueItem | undefined> {
  const picker = usePickStore()
  const isStillOpen = useProcessStore().stillOpen()
  const globals = useVariableStore().globalVariableList
  const picked = picker.isPicking ? undefined : await picker.startPick(type, { mode, globals })
  if (!picked || !isStillOpen()) return undefined
  const saved = await elementPickModal.open({ ...place, element: useElementsStore().draftOf(picked) })
  return saved?.picksNext ? pickElement(place) : saved?.reference
}

/**
 * Opens an element in the editor of its kind, after a new pick if that is asked for. Answers what was saved: one of
 * another robot comes into this library as a new element.
 */
export async function editElement(id: string, { picksFirst = false } = {}): Promise<ValueItem | undefined> {
  const library = useElementsStore()
  const process = useProcessStore()
  const isStillOpen = process.stillOpen()
  const detail = await library.detailOf(id).catch(ignoreTold)
  if (!detail || !isStillOpen()) return undefined
  const own = library.find(id)
  if ((own ?? detail).commonSubType === 'batch') {
    return openDataPickWindow({ robotId: process.project.id, id, noEmit: own !== undefined })
  }
  const { elementData, ...fields } = detail
  // One whose data is damaged can still be picked again.
  const stored = { ...fields, data: parseElementData(elementData) ?? { app: '', type: '' } }
  const element = picksFirst ? await repick(stored) : stored
  if (element === undefined || !isStillOpen()) return undefined
  return (await elementPickModal.open({ element: element ?? stored }))?.reference
}
