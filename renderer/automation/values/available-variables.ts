import type { VariableType } from '@/api/console/atoms'
import type { GlobalVariable } from '@/api/console/globals'
import type { ProcessParameter } from '@/api/console/params'
import { inject, provide, type InjectionKey } from 'vue'
import type { FlowVariable } from '../flow/flow-variables'

/**
 * The variables that a page or dialog provides to its value editors. The variable chooser shows a tab for
 * each list that is defined here.
 */
export interface AvailableVariables {
  types(): Record<string, VariableType>
  /**
   * Returns the flow variables in the order of their rows. If `forResult` is true, the results of the current
   * row are included.
   */
  processVariables?(forResult: boolean): readonly FlowVariable[]
  globalVariables?(): readonly GlobalVariable[]
  configParameters?(): readonly ProcessParameter[]
  /** Scrolls to the row that defines a variable. */
  scrollToDefinition?(atomId: string): void
}

const offerKey: InjectionKey<AvailableVariables> = Symbol('variable offer')

export const provideAvailableVariables = (offer: AvailableVariables) => provide(offerKey, offer)

export const useAvailableVariables = () => inject(offerKey, { types: () => ({}) })
