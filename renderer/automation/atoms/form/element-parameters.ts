import { until } from '@vueuse/core'
import type { FormItem, ValueItem } from '@/api/console/atoms'
import type { ElementRecord } from '@/api/console/elements'
import { defineModal } from '@/ui'
import { editElement, pickElement } from '../../elements/element-actions'
import { editCvItem, pickImage } from '../../elements/images/image-actions'
import { getElementLibrary } from '../../elements/get-element-library'
import { getValueItems } from '../../flow/form-value'
import { openDataPickWindow } from '../../picking/data-pick-window'
import { usePickStore } from '../../picking/pick-store'
import { useFlowStore } from '../../project/document/flow-store'
import { useProcessStore } from '../../project/document/process-store'
import { insertDataBatchAtom } from '../../project/editing/insertion'

const chooserModal = defineModal<
  { isImage: boolean; chosenId?: string; onSelect: (value: ValueItem[]) => void },
  'pick'
>(() => import('./ChooserModal.vue'))

export const isImageParameter = ({ formType }: FormItem) =>
  formType?.params?.use === 'CV' || formType?.type === 'CVPICK'

export const getChosenElementId = ({ value }: FormItem) =>
  getValueItems(value).find(({ type }) => type === 'element')?.data

export const findChosenElement = (parameter: FormItem): ElementRecord | undefined =>
  getElementLibrary(isImageParameter(parameter) ? 'cv' : 'common').find(getChosenElementId(parameter))

/**
 * Waits until the user has selected something on the screen. Then opens the flow that was open before,
 * because the user may have opened another flow while selecting. Resolves to `undefined` if the robot was
 * closed.
 */
async function returnToProcessAfter<Result>(pick: Promise<Result | undefined>): Promise<Result | undefined> {
  const process = useProcessStore()
  const { activeProcessId } = process
  const isStillOpen = process.createOpenCheck()
  const result = await pick
  if (!result || !isStillOpen()) return undefined
  process.openProcess(activeProcessId)
  await until(() => process.activeProcess?.isLoading).not.toBeTruthy()
  return result
}

const scrape = (onOpened?: () => void) =>
  openDataPickWindow({ robotId: useProcessStore().project.id, onOpened })

function startFormPick(parameter: FormItem, isContinue: boolean): Promise<ValueItem | undefined> {
  const type = parameter.formType?.params?.use
  if (isImageParameter(parameter)) return pickImage({ isContinue })
  return type === 'BATCH' ? scrape() : pickElement({ type, mode: parameter.types })
}

/**
 * Lets the user select a new element, image or table on the screen, and resolves to the new value of the
 * parameter. With `canPickMore`, the user can then save more images.
 */
export async function pickElementForParameter(
  parameter: FormItem,
  canPickMore = false,
): Promise<ValueItem[] | undefined> {
  const reference = await returnToProcessAfter(startFormPick(parameter, canPickMore))
  return reference && [reference]
}

export const pickScreenPosition = () => returnToProcessAfter(usePickStore().startMousePick())

/**
 * Lets the user choose a saved element or image, or select a new one on the screen. Resolves to the new value
 * of the parameter, or to `undefined` if the user has chosen nothing.
 */
export async function chooseSavedElement(parameter: FormItem): Promise<ValueItem[] | undefined> {
  let value: ValueItem[] | undefined
  const asked = { isImage: isImageParameter(parameter), chosenId: getChosenElementId(parameter) }
  const next = await chooserModal.open({ ...asked, onSelect: (chosen) => (value = chosen) })
  // Ignore the chosen element if it no longer exists: the user can also delete elements in this dialog.
  const chosen = findChosenElement({ ...parameter, value }) && value
  return next === 'pick' ? ((await pickElementForParameter(parameter)) ?? chosen) : chosen
}

/**
 * Lets the user edit the element or image to which a parameter refers. If it belongs to another robot, the
 * edited element is saved as a new element, and the function resolves to a new value for the parameter, which
 * refers to the new element. Otherwise, it resolves to `undefined`, because the value of the parameter
 * doesn't change.
 */
export async function editChosenElement(parameter: FormItem): Promise<ValueItem[] | undefined> {
  const id = getChosenElementId(parameter)
  if (!id) return undefined
  const edited = isImageParameter(parameter) ? editCvItem(id) : editElement(id)
  const added = await returnToProcessAfter(
    edited.then((saved) => (String(saved?.data) === String(id) ? undefined : saved)),
  )
  return added && getValueItems(parameter.value).map((piece) => (piece.data === id ? added : piece))
}

/** Inserts an action that reads a table of a web page. The user selects this table in a separate window. */
export async function insertDataScrapingAction(): Promise<void> {
  let insertion: ReturnType<typeof insertDataBatchAtom> | undefined
  const reference = await returnToProcessAfter(scrape(() => (insertion = insertDataBatchAtom())))
  const [node] = (await insertion) ?? []
  if (reference && node) useFlowStore().setFormItemValue('batch_data', [reference], node.id)
}
