import type { FormTypeParams } from '@/api/console/atoms'
import { formItemCatalogue, type EditPart } from '../flow/form-type'

/**
 * The buttons inside the text field that `ValueInput` doesn't contain itself: its parent must provide them.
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
export function getControlParts(kind = '', params?: FormTypeParams) {
  const parts = partsOf(kind, params)
  return {
    edit: formItemCatalogue.editItem.filter((part) => parts.includes(part)),
    extra: formItemCatalogue.extraItem.filter((part) => parts.includes(part)),
  }
}
