import type { ElementData } from '@common/picker-protocol'
import { isPlainObject } from 'es-toolkit'
import { parseElementData } from '@/automation/picking/element-data'
import {
  isRecordAction,
  webRecordAtomMap,
  winRecordAtomMap,
  type RecordedAtom,
} from '@/automation/picking/record-actions'

export interface PlannedAtom extends RecordedAtom {
  element: ElementData
  /** Key of the parameter of the atom that receives the element. */
  elementParameterKey: string
}

/**
 * Converts the steps of a recording to atoms. Steps without an element, or for which there is no atom, are
 * left out.
 */
export const convertStepsToAtoms = (steps: readonly unknown[]): PlannedAtom[] =>
  steps.flatMap((step) => {
    if (!isPlainObject(step) || !isRecordAction(step.action)) return []
    const element = parseElementData(step.pickInfo)
    const isWeb = element?.type === 'web'
    const atom = (isWeb ? webRecordAtomMap : winRecordAtomMap)[step.action]
    return element && atom ? { ...atom, element, elementParameterKey: isWeb ? 'element_data' : 'pick' } : []
  })
