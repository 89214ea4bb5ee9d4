import type { BatchElementData } from '@common/batch-protocol'
import { isPlainObject } from 'es-toolkit'
import { createElement, getAllElements, getElementDetail, updateElement } from '@/api/console/elements'
import { parseJson } from '@/foundation/helpers/parse-json'
import { language } from '@/foundation/i18n/i18n'
import { nextSheetName } from '@/ui/spreadsheet/sheets'

/**
 * Where to save the collected data: in the element `elementId` of the robot. If the robot has no such
 * element, a new one is created.
 */
interface Destination {
  robotId: string
  elementId?: string
}

const isBatchData = (value: unknown): value is BatchElementData =>
  isPlainObject(value) && isPlainObject(value.path)

export async function readBatchElement(
  robotId: string,
  elementId: string,
): Promise<{ name: string; data: BatchElementData | undefined }> {
  const { name, elementData } = await getElementDetail({ robotId, elementId })
  const data = parseJson(elementData)
  return { name, data: isBatchData(data) ? data : undefined }
}

async function loadElements(robotId: string) {
  const groups = await getAllElements({ robotId, elementType: 'common' })
  return groups.flatMap(({ elements }) => elements ?? [])
}

const loadOtherNames = async ({ robotId, elementId }: Destination) =>
  (await loadElements(robotId)).filter(({ id }) => String(id) !== elementId).map(({ name }) => name)

export const createDefaultDataBatchName = async (robotId: string): Promise<string> =>
  nextSheetName(await loadOtherNames({ robotId }), language.value)

export const isNameTaken = async (destination: Destination, name: string) =>
  (await loadOtherNames(destination)).includes(name)

/** Saves the collected data as an element of the robot, and resolves to the id of this element. */
export async function saveBatchElement(
  { robotId, elementId }: Destination,
  name: string,
  data: BatchElementData,
): Promise<string> {
  const element = { commonSubType: 'batch', name, elementData: JSON.stringify(data) } as const
  if (elementId && (await loadElements(robotId)).some(({ id }) => String(id) === elementId)) {
    await updateElement({ robotId, element: { ...element, id: elementId } })
    return elementId
  }
  const place = { type: 'common', robotId, groupName: data.app } as const
  return (await createElement({ ...place, element: { ...element, icon: '' } })).elementId
}
