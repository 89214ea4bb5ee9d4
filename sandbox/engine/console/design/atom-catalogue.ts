import type { Bilingual } from '../../base/language'

export interface Field {
  key: string
  title: Bilingual
  /** The type of the parameter's value: the key of a `VariableType`. */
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
  /** The sentence that describes a node of this atom in the flow. It contains placeholders for parameters. */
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
   * Where the user can select this type, separated by commas. "main" stands for the parameters of a robot,
   * and "global" for global variables and the parameters of sub-processes.
   */
  channel: string
  template?: string
  funcList: { key: string; funcDesc: Bilingual; resType: string; resDesc: Bilingual; useSrc: string }[]
}

export interface AtomCatalogue {
  groups: AtomGroup[]
  extensionGroups: AtomGroup[]
  /** All atoms by their keys, including atoms that the palette doesn't offer. */
  atoms: Map<string, AtomDefinition>
  commonFields: Field[]
  types: VariableType[]
}
