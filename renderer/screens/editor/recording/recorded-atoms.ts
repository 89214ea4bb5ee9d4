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
  /** Key of the action's parameter that specifies the element, for example the button to click. */
  elementParameterKey: string
}

/**
 * Converts the recorded steps to actions of a flow. Leaves out steps without an element, and steps for which
 * there is no kind of action.
 */
export const convertRecordedStepsToAtoms = (steps: readonly unknown[]): PlannedAtom[] =>
  steps.flatMap((step) => {
    if (!isPlainObject(step) || !isRecordAction(step.action)) return []
    const element = parseElementData(step.pickInfo)
    const isWeb = element?.type === 'web'
    const atom = (isWeb ? webRecordAtomMap : winRecordAtomMap)[step.action]
    return element && atom ? { ...atom, element, elementParameterKey: isWeb ? 'element_data' : 'pick' } : []
  })
