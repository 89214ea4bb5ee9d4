import type { Bilingual } from '../../base/language'

export interface Field {
  key: string
  title: Bilingual
  /** A key of the type table. */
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
  /** The row's sentence. */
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
  /** Where it is on offer: "global" for variables and sub-processes, "main" for a robot's own parameters. */
  channel: string
  template?: string
  funcList: { key: string; funcDesc: Bilingual; resType: string; resDesc: Bilingual; useSrc: string }[]
}

export interface AtomCatalogue {
  groups: AtomGroup[]
  extensionGroups: AtomGroup[]
  /** Those of the groups, and those that no palette offers. */
  atoms: Map<string, AtomDefinition>
  commonFields: Field[]
  types: VariableType[]
}
