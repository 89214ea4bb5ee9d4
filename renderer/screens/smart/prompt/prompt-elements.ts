import type { ElementData } from '@common/picker-protocol'
import type { ElementRef } from '@/api/console/smart'
import { editedData, pathFormOf } from '@/automation/elements/dialog/path-form'
import { useElementsStore } from '@/automation/elements/elements-store'
import { recordOf } from '@/automation/elements/snapshots'
import { parseElementData, webPathOf } from '@/automation/picking/element-data'
import { usePickStore } from '@/automation/picking/pick-store'
import { useProcessStore } from '@/automation/project/document/process-store'
import { useVariableStore } from '@/automation/project/document/variable-store'
import type { useBusy } from '@/foundation/helpers/use-busy'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/ui'
import { pageContext } from '../page-context'
import { useSmartCompPickStore } from './smart-pick-store'

/** As it was picked. Only the library's dialog asks for another way when it can't show the steps. */
const pickedFormOf = (data: ElementData) => ({
  ...pathFormOf(data),
  editMode: webPathOf(data)?.checkType || 'visualization',
})

/** One pick at a time in a question, which waits for what is picked. */
export const [providePicking, usePicking] = pageContext<ReturnType<typeof useBusy>>('usePicking')

/**
 * Has the user pick an element and stores it in the library: over the one with this id, or anew when there is
 * none. Answers nothing when nothing was picked.
 */
export async function pickElement(formerId: string): Promise<ElementRef | undefined> {
  const library = useElementsStore()
  const isStillOpen = useProcessStore().stillOpen()
  const [picked] = await Promise.all([useSmartCompPickStore().startPick(), library.load()])
  if (!picked) return undefined
  await library.untilLoaded()

  const former = library.find(formerId)
  const draft = { ...library.draftOf(picked), ...(former && { id: former.id, name: former.name }) }
  const record = await recordOf({ ...draft, data: editedData(draft, pickedFormOf(draft.data), 'storage') })
  // The library is another robot's once this one has been left.
  if (!isStillOpen()) return undefined
  const id = await library.save(record, picked.app)
  const { xpath, outerHTML = '' } = webPathOf(picked) ?? {}
  return {
    name: record.name,
    imageUrl: record.imageId ? `api/resource/file/download?fileId=${record.imageId}` : '',
    xpath: typeof xpath === 'string' ? xpath : '',
    outerHtml: outerHTML,
    elementId: String(id),
  }
}

/** Has the engine look for an element of the library, and tells the user what came of it. */
export async function checkElement(elementId: string): Promise<void> {
  const record = await useElementsStore().detailOf(elementId)
  const data = parseElementData(record.elementData ?? '')
  if (!data) return void message.error(t('pickElementFailed'))
  const sought = JSON.stringify(editedData({ ...record, data }, pickedFormOf(data), 'engine'))
  const globals = useVariableStore().globalVariableList
  if (await usePickStore().startCheck('', sought, { globals, after: 'restore' })) {
    void message.success(t('smartComponent.validationSuccess'))
  }
}
