/*
 * Turns variable types into display texts. A type without a known description is displayed as its
 * key.
 */
import type { VariableType } from '@/api/console/atoms'
import { useAtomMetaStore } from '@/automation/project/document/atom-meta-store'

export const typeName = (type: string) => useAtomMetaStore().globalVarTypeList[type]?.desc ?? type

export const toSelectOptions = (types: readonly VariableType[]): { value: string; label: string }[] =>
  types.map(({ key, desc }) => ({ value: key, label: desc }))
