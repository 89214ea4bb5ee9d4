import type { VariableType } from '@/api/console/atoms'
import type { GlobalVariable } from '@/api/console/globals'
import type { ProcessParameter } from '@/api/console/params'
import { inject, provide, type InjectionKey } from 'vue'
import type { FlowVariable } from '../flow/flow-variables'

/**
 * The variables that the user can insert into the text fields of a page or dialog. The list of variables has
 * one tab for each kind of variable that is provided here.
 */
export interface AvailableVariables {
  types(): Record<string, VariableType>
  /**
   * Returns the flow variables that are set above the current action. If `forResult` is true, the variables
   * that this action sets are included.
   */
  processVariables?(forResult: boolean): readonly FlowVariable[]
  globalVariables?(): readonly GlobalVariable[]
  configParameters?(): readonly ProcessParameter[]
  /** Scrolls to the action that sets a variable. */
  scrollToDefinition?(atomId: string): void
}

const offerKey: InjectionKey<AvailableVariables> = Symbol('variable offer')

export const provideAvailableVariables = (variables: AvailableVariables): void => provide(offerKey, variables)

export const useAvailableVariables = (): AvailableVariables => inject(offerKey, { types: () => ({}) })
