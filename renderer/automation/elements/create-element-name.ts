import type { ElementData } from '@common/picker-protocol'
import { t } from '@/foundation/i18n/i18n'
import { getWebPath } from '../picking/element-data'

const TEXT_LENGTH = 10
const UNWANTED = /[!@#$%^&*(),.?:{}|<>"\p{Cc}\s]/gu

const textIn = (value: unknown) => (typeof value === 'string' || typeof value === 'number' ? `${value}` : '')

function tagAndText(data: ElementData): [string, string] {
  const unknownTag = t('elementManager.unknownTag')
  if (Array.isArray(data.path)) {
    const last = data.path.at(-1)
    return [last?.tag_name || unknownTag, textIn(last?.name) || textIn(last?.value)]
  }
  const path = getWebPath(data)
  return path && 'tag' in path ? [path.tag || unknownTag, textIn(path.text)] : ['', '']
}

/**
 * Creates an unused name for a new element, such as "button_Submit_1" for a button with the text "Submit".
 */
export function createElementName(data: ElementData, isTaken: (name: string) => boolean): string {
  const [tag, text] = tagAndText(data)
  const stem = `${tag}_${text.slice(0, TEXT_LENGTH).replace(UNWANTED, '') || t('elementManager.unknownName')}`
  let number = 1
  while (isTaken(`${stem}_${number}`)) number++
  return `${stem}_${number}`
}
