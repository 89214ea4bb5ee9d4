import type { ElementData } from '@common/picker-protocol'
import type { ElementRef } from '@/api/console/smart'
import { applyPathForm, createElementPathForm } from '@/automation/elements/dialog/path-form'
import { useElementsStore } from '@/automation/elements/elements-store'
import { createElementRecord } from '@/automation/elements/snapshots'
import { parseElementData, getWebPath } from '@/automation/picking/element-data'
import { usePickStore } from '@/automation/picking/pick-store'
import { useProcessStore } from '@/automation/project/document/process-store'
import { useVariableStore } from '@/automation/project/document/variable-store'
import type { useBusy } from '@/foundation/helpers/use-busy'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/ui'
import { createPageContext } from '../create-page-context'
import { useSmartCompPickStore } from './smart-pick-store'

/**
 * Returns the settings with which the engine finds a selected element again. The edit mode must be the one
 * from the engine: `createElementPathForm` may change it, because the element dialog can't display every path.
 */
const getPickedPathForm = (data: ElementData) => ({
  ...createElementPathForm(data),
  editMode: getWebPath(data)?.checkType || 'visualization',
})

/**
 * With these functions, the components of the page share whether the user is selecting an element on the
 * screen. Until this selection has ended, the user can't start another selection or send the question.
 */
export const [providePicking, usePicking] = createPageContext<ReturnType<typeof useBusy>>('usePicking')

/**
 * Lets the user select an element on the screen, and saves it among the elements of the robot. If
 * `replacedId` is the id of an existing element, the new element replaces it. Resolves to undefined if the
 * user has selected nothing.
 */
export async function pickElement(replacedId: string): Promise<ElementRef | undefined> {
  const library = useElementsStore()
  const isStillOpen = useProcessStore().createOpenCheck()
  const [picked] = await Promise.all([useSmartCompPickStore().startPick(), library.load()])
  if (!picked) return undefined
  await library.untilLoaded()

  const existing = library.find(replacedId)
  const draft = { ...library.createDraft(picked), ...(existing && { id: existing.id, name: existing.name }) }
  const record = await createElementRecord({
    ...draft,
    data: applyPathForm(draft, getPickedPathForm(draft.data), 'storage'),
  })
  // If the user has closed the robot during the selection, the element store now belongs to another robot.
  // Don't save the element there.
  if (!isStillOpen()) return undefined
  const id = await library.save(record, picked.app)
  const { xpath, outerHTML = '' } = getWebPath(picked) ?? {}
  return {
    name: record.name,
    imageUrl: record.imageId ? `api/resource/file/download?fileId=${record.imageId}` : '',
    xpath: typeof xpath === 'string' ? xpath : '',
    outerHtml: outerHTML,
    elementId: String(id),
  }
}

/** Lets the engine search the screen for a saved element, and shows the result to the user. */
export async function checkElement(elementId: string): Promise<void> {
  const record = await useElementsStore().getDetail(elementId)
  const data = parseElementData(record.elementData ?? '')
  if (!data) return void message.error(t('pickElementFailed'))
  const searchedElement = JSON.stringify(
    applyPathForm({ ...record, data }, getPickedPathForm(data), 'engine'),
  )
  const globals = useVariableStore().globalVariableList
  if (await usePickStore().startCheck('', searchedElement, { globals, after: 'restore' })) {
    void message.success(t('smartComponent.validationSuccess'))
  }
}
