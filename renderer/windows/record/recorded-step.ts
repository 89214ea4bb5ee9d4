/*
 * Builds a recorded step from the chosen action and the JSON text of the element picker, which
 * also provides the name of the step.
 */
import { isPlainObject } from 'es-toolkit'
import type { RecordAction, RecordStep } from '@/automation/picking/record-actions'
import { parseJson } from '@/foundation/helpers/parse-json'
import { t } from '@/foundation/i18n/i18n'

export function createRecordedStep(action: RecordAction, pickInfo: string): RecordStep {
  const picked = parseJson(pickInfo)
  const path: unknown = isPlainObject(picked) && picked.path
  // In a list, the last element counts: a window followed by a button gives the button. List
  // elements carry their name in `tag_name`, a single element in `tag`.
  const named: unknown = Array.isArray(path) ? path.at(-1) : path
  // Without a usable element, the step consists of the action alone and doesn't keep the picker's
  // text.
  if (!isPlainObject(named)) return { action }
  return {
    action,
    name: (Array.isArray(path) ? named.tag_name : named.tag) || t('record.unknownTag'),
    pickInfo,
  }
}
