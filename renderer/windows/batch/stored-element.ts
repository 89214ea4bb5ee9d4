import type { BatchElementData } from '@common/batch-protocol'
import { isPlainObject } from 'es-toolkit'
import { createElement, getAllElements, getElementDetail, updateElement } from '@/api/console/elements'
import { parseJson } from '@/foundation/helpers/parse-json'
import { language } from '@/foundation/i18n/i18n'
import { nextSheetName } from '@/ui/spreadsheet/sheets'

/** Without an `elementId`, a new element is made. */
export interface Destination {
  robotId: string
  elementId?: string
}

const isBatchData = (value: unknown): value is BatchElementData =>
  isPlainObject(value) && isPlainObject(value.path)

export async function readBatchElement(robotId: string, elementId: string) {
  const { name, elementData } = await getElementDetail({ robotId, elementId })
  const data = parseJson(elementData)
  return { name, data: isBatchData(data) ? data : undefined }
}

export async function defaultBatchName(robotId: string): Promise<string> {
  const groups = await getAllElements({ robotId, elementType: 'common' })
  const names = groups.flatMap(({ elements }) => elements?.map(({ name }) => name) ?? [])
  return nextSheetName(names, language.value)
}

/** Answers the element's id. */
export async function saveBatchElement(
  { robotId, elementId }: Destination,
  name: string,
  data: BatchElementData,
): Promise<string> {
  const element = { commonSubType: 'batch', name, elementData: JSON.stringify(data) } as const
  if (elementId) {
    await updateElement({ robotId, element: { ...element, id: elementId } })
    return elementId
  }
  return (
    await createElement({ type: 'common', robotId, groupName: data.app, element: { ...element, icon: '' } })
  ).elementId
}
