import { until } from '@vueuse/core'
import type { FormItem, ValueItem } from '@/api/console/atoms'
import { defineModal } from '@/ui'
import { editElement, pickElement } from '../../elements/element-actions'
import { editCvItem, pickImage } from '../../elements/images/image-actions'
import { libraryOf } from '../../elements/library-of'
import { piecesOf } from '../../flow/form-value'
import { openDataPickWindow } from '../../picking/data-pick-window'
import { usePickStore } from '../../picking/pick-store'
import { useFlowStore } from '../../project/document/flow-store'
import { useProcessStore } from '../../project/document/process-store'
import { insertDataBatchAtom } from '../../project/editing/insertion'

const chooserModal = defineModal<
  { isImage: boolean; chosenId?: string; onSelect: (value: ValueItem[]) => void },
  'pick'
>(() => import('./ChooserModal.vue'))

export const picksImage = ({ formType }: FormItem) =>
  formType?.params?.use === 'CV' || formType?.type === 'CVPICK'

export const chosenIdOf = ({ value }: FormItem) =>
  piecesOf(value).find(({ type }) => type === 'element')?.data

export const chosenRecordOf = (item: FormItem) =>
  libraryOf(picksImage(item) ? 'cv' : 'common').find(chosenIdOf(item))

/** The user may have gone to another process during the pick: its result brings back the one that it is for. */
async function whereAsked<Result>(pick: Promise<Result | undefined>): Promise<Result | undefined> {
  const process = useProcessStore()
  const { activeProcessId } = process
  const isStillOpen = process.stillOpen()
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
  if (picksImage(item)) return pickImage({ isContinue })
  return type === 'BATCH' ? scrape() : pickElement({ type, mode: item.types })
}

/** Picks something new for the parameter, and answers its value. After an image the user may go on to others. */
export async function pickValue(item: FormItem, isContinue = false): Promise<ValueItem[] | undefined> {
  const reference = await whereAsked(startFormPick(item, isContinue))
  return reference && [reference]
}

export const pickPoint = () => whereAsked(usePickStore().startMousePick())

/** Lets the user choose from the library, or go on to a pick. Answers the new value, if there is one. */
export async function chooseValue(item: FormItem): Promise<ValueItem[] | undefined> {
  let value: ValueItem[] | undefined
  const asked = { isImage: picksImage(item), chosenId: chosenIdOf(item) }
  const next = await chooserModal.open({ ...asked, onSelect: (chosen) => (value = chosen) })
  // It may have been deleted in the chooser since.
  const chosen = chosenRecordOf({ ...item, value }) && value
  return next === 'pick' ? ((await pickValue(item)) ?? chosen) : chosen
}

/** A new name reaches the parameter like every other reference. It only takes what was saved as a new element. */
export async function editChosen(item: FormItem): Promise<ValueItem[] | undefined> {
  const id = chosenIdOf(item)
  if (!id) return undefined
  const edited = picksImage(item) ? editCvItem(id) : editElement(id)
  const added = await whereAsked(
    edited.then((saved) => (String(saved?.data) === String(id) ? undefined : saved)),
  )
  return added && piecesOf(item.value).map((piece) => (piece.data === id ? added : piece))
}

/** Opens the data-scraping window, inserts the atom that goes with it, and gives that what the window saves. */
export async function scrapeIntoNewAtom(): Promise<void> {
  let insertion: ReturnType<typeof insertDataBatchAtom> | undefined
  const reference = await whereAsked(scrape(() => (insertion = insertDataBatchAtom())))
  const [node] = (await insertion) ?? []
  if (reference && node) useFlowStore().setFormItemValue('batch_data', [reference], node.id)
}
