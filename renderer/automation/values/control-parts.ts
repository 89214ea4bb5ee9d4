import type { FormTypeParams } from '@/api/console/atoms'
import { formItemCatalogue, type EditPart } from '../flow/form-type'

/** The buttons inside the edit box that only its host can serve; the others belong to the box. */
export type ButtonPart = Exclude<EditPart, 'PYTHON' | 'INPUT' | 'ELEMENT' | 'VARIABLE' | 'DATETIME'>

function partsOf(kind: string, params?: FormTypeParams): string[] {
  if (kind === 'RESULT') return ['INPUT', 'VARIABLE']
  if (kind === 'CONTENTPASTE') return ['INPUT', 'PYTHON', 'VARIABLE', 'CONTENTPASTE']
  if (kind !== 'PICK') return kind.split('_')
  return params?.use === 'CV' ? ['INPUT', 'CVIMAGE', 'CVPICK'] : ['INPUT', 'PICK', 'VARIABLE']
}

/** The controls of a form type in their order: those inside the edit box, and those behind it. */
export function controlParts(kind = '', params?: FormTypeParams) {
  const parts = partsOf(kind, params)
  return {
    edit: formItemCatalogue.editItem.filter((part) => parts.includes(part)),
    extra: formItemCatalogue.extraItem.filter((part) => parts.includes(part)),
  }
}
