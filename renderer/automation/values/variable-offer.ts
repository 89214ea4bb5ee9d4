import type { VariableType } from '@/api/console/atoms'
import type { GlobalVariable } from '@/api/console/globals'
import type { ProcessParameter } from '@/api/console/params'
import { inject, provide, type InjectionKey } from 'vue'
import type { FlowVariable } from '../flow/flow-variables'

/** What a host lets its value editors choose from. The chooser has a tab for each list that is there. */
export interface VariableOffer {
  types(): Record<string, VariableType>
  /** In the order of the rows. An output may also take a name of its own row. */
  processVariables?(forResult: boolean): readonly FlowVariable[]
  globalVariables?(): readonly GlobalVariable[]
  configParameters?(): readonly ProcessParameter[]
  /** Shows the row that defines a variable. */
  jump?(atomId: string): void
}

const offerKey: InjectionKey<VariableOffer> = Symbol('variable offer')

export const provideVariableOffer = (offer: VariableOffer) => provide(offerKey, offer)

export const useVariableOffer = () => inject(offerKey, { types: () => ({}) })
