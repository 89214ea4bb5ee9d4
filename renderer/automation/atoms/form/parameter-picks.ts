import { until } from '@vueuse/core'
import type { FormItem, ValueItem } from '@/api/console/atoms'
import { defineModal } from '@/ui'
import { editElement, pickElement } from '../../elements/element-actions'
import { editCvItem, pickImage } from '../../elements/images/image-actions'
import { getLibrary } from '../../elements/get-library'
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

export const findChosenElement = (item: FormItem) =>
  getLibrary(isImageParameter(item) ? 'cv' : 'common').find(getChosenElementId(item))

/**
 * Waits for the result of a pick, and then shows the process in which the pick was started, because the user
 * may have opened another process in the meantime. Resolves to `undefined` if the robot was closed.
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

function startFormPick(item: FormItem, isContinue: boolean): Promise<ValueItem | undefined> {
  const type = item.formType?.params?.use
  if (isImageParameter(item)) return pickImage({ isContinue })
  return type === 'BATCH' ? scrape() : pickElement({ type, mode: item.types })
}

/**
 * Lets the user pick a new element, image or table, and resolves to the new value of the parameter. With
 * `canPickMore`, the user can pick more images afterwards.
 */
export async function pickParameterValue(
  item: FormItem,
  canPickMore = false,
): Promise<ValueItem[] | undefined> {
  const reference = await returnToProcessAfter(startFormPick(item, canPickMore))
  return reference && [reference]
}

export const pickScreenPosition = () => returnToProcessAfter(usePickStore().startMousePick())

/**
 * Lets the user choose an element or image from the library, or pick a new one. Resolves to the new value of
 * the parameter, or to `undefined` if the user has chosen nothing.
 */
export async function chooseValueFromLibrary(item: FormItem): Promise<ValueItem[] | undefined> {
  let value: ValueItem[] | undefined
  const asked = { isImage: isImageParameter(item), chosenId: getChosenElementId(item) }
  const next = await chooserModal.open({ ...asked, onSelect: (chosen) => (value = chosen) })
  // The user may have chosen an element and then deleted it in the same dialog. Such a choice is ignored.
  const chosen = findChosenElement({ ...item, value }) && value
  return next === 'pick' ? ((await pickParameterValue(item)) ?? chosen) : chosen
}

/**
 * Opens the editor for the element or image that the parameter refers to. Resolves to a new value only if the
 * user has saved a new element, such as a copy from another robot. If the user only renames the element, the
 * references to it are updated automatically.
 */
export async function editChosenElement(item: FormItem): Promise<ValueItem[] | undefined> {
  const id = getChosenElementId(item)
  if (!id) return undefined
  const edited = isImageParameter(item) ? editCvItem(id) : editElement(id)
  const added = await returnToProcessAfter(
    edited.then((saved) => (String(saved?.data) === String(id) ? undefined : saved)),
  )
  return added && getValueItems(item.value).map((piece) => (piece.data === id ? added : piece))
}

/**
 * Opens the data-scraping window and inserts a data-scraping atom into the flow. The table that the user
 * saves in this window becomes the value of the atom.
 */
export async function scrapeTableIntoNewAtom(): Promise<void> {
  let insertion: ReturnType<typeof insertDataBatchAtom> | undefined
  const reference = await returnToProcessAfter(scrape(() => (insertion = insertDataBatchAtom())))
  const [node] = (await insertion) ?? []
  if (reference && node) useFlowStore().setFormItemValue('batch_data', [reference], node.id)
}
