import type { Bilingual } from '../../base/language'

export interface Field {
  key: string
  title: Bilingual
  /** Type of the parameter's value, such as "Str". This is the `key` of a `VariableType`. */
  types: string
  formType: { type: string; params?: Record<string, unknown> }
  default: unknown
  required?: boolean
  tip?: Bilingual
  level?: 'advanced'
  options?: { label: string | Bilingual; value: string | boolean }[]
  dynamics?: { key: string; expression: string }[]
  limitLength?: [number, number]
  min?: number
  max?: number
}

export interface AtomDefinition {
  key: string
  version: string
  title: Bilingual
  icon: string
  /**
   * The sentence that describes an action of this kind in the flow. It contains placeholders for the values
   * of the action's parameters.
   */
  comment: Bilingual
  helpManual: Bilingual
  inputList: Field[]
  outputList: Field[]
  noAdvanced?: boolean
}

export interface AtomGroup {
  key: string
  title: Bilingual
  icon: string
  atoms: AtomDefinition[]
}

export interface VariableType {
  key: string
  desc: Bilingual
  /**
   * A list of the places where the user can select this type, separated by commas. "main" stands for the
   * parameters of the main flow, "global" for global variables and the parameters of sub-flows.
   */
  channel: string
  template?: string
  funcList: { key: string; funcDesc: Bilingual; resType: string; resDesc: Bilingual; useSrc: string }[]
}

export interface AtomCatalogue {
  groups: AtomGroup[]
  extensionGroups: AtomGroup[]
  /** All kinds of actions by their keys, including those that the editor doesn't offer in its palette. */
  atoms: Map<string, AtomDefinition>
  commonFields: Field[]
  types: VariableType[]
}
