import type { FormItem } from '@/api/console/atoms'

/** The controls of parameters in the order in which they stand: `editItem` inside the edit box, `extraItem` behind it. */
export const formItemCatalogue = {
  editItem: [
    'PYTHON',
    'INPUT',
    'ELEMENT',
    'CVIMAGE',
    'DATETIME',
    'COLOR',
    'FILE',
    'TEXTAREAMODAL',
    'VARIABLE',
    'REMOTEFOLDERS',
  ],
  extraItem: [
    'PICK',
    'CVPICK',
    'GRID',
    'SLIDER',
    'CHECKBOX',
    'CHECKBOXGROUP',
    'RADIO',
    'SELECT',
    'SWITCH',
    'KEYBOARD',
    'FONTSIZENUMBER',
    'MODALBUTTON',
    'DEFAULTDATEPICKER',
    'RANGEDATEPICKER',
    'OPTIONSLIST',
    'DEFAULTPASSWORD',
    'PROCESSPARAM',
    'FACTORELEMENT',
    'CONTENTPASTE',
    'MOUSEPOSITION',
    'SCRIPTPARAMS',
    'AIWORKFLOW',
    'REMOTEPARAMS',
  ],
} as const

export type EditPart = (typeof formItemCatalogue.editItem)[number]
export type ExtraPart = (typeof formItemCatalogue.extraItem)[number]
/** A parameter's kind is one of these, or several joined by "_". */
export type FormType = EditPart | ExtraPart | 'RESULT'

export const formTypeParts = ({ formType }: FormItem): string[] => formType?.type.split('_') ?? []

/** The types of variables that hold an open browser, workbook or document. */
export const objectVariableTypes: readonly string[] = ['Browser', 'ExcelObj', 'DocxObj']
export const numericVariableTypes: readonly string[] = ['Float', 'Int']
