import type { FormTypeParams } from '@/api/console/atoms'
import { formItemCatalogue, type EditPart, type ExtraPart } from '../flow/form-type'

/**
 * The buttons inside a text field that aren't part of `ValueInput`. The parent of `ValueInput` must add them.
 */
export type ButtonPart = Exclude<EditPart, 'PYTHON' | 'INPUT' | 'ELEMENT' | 'VARIABLE' | 'DATETIME'>

function partsOf(kind: string, params?: FormTypeParams): string[] {
  if (kind === 'RESULT') return ['INPUT', 'VARIABLE']
  if (kind === 'CONTENTPASTE') return ['INPUT', 'PYTHON', 'VARIABLE', 'CONTENTPASTE']
  if (kind !== 'PICK') return kind.split('_')
  return params?.use === 'CV' ? ['INPUT', 'CVIMAGE', 'CVPICK'] : ['INPUT', 'PICK', 'VARIABLE']
}

/**
 * Returns the parts of a control in the order in which they are displayed. Parts in `edit` are displayed
 * inside the text field, parts in `extra` next to the text field.
 */
export function getControlParts(
  controlType = '',
  params?: FormTypeParams,
): { edit: EditPart[]; extra: ExtraPart[] } {
  const parts = partsOf(controlType, params)
  return {
    edit: formItemCatalogue.editItem.filter((part) => parts.includes(part)),
    extra: formItemCatalogue.extraItem.filter((part) => parts.includes(part)),
  }
}
