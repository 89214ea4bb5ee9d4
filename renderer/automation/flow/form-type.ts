import type { FormItem } from '@/api/console/atoms'

/** The controls that a parameter can have. Its kind is one of them, or several joined by "_". */
export const FormType = {
  INPUT: 'INPUT',
  SELECT: 'SELECT',
  CHECKBOX: 'CHECKBOX',
  CHECKBOXGROUP: 'CHECKBOXGROUP',
  RADIO: 'RADIO',
  SWITCH: 'SWITCH',
  PYTHON: 'PYTHON',
  VARIABLE: 'VARIABLE',
  FILE: 'FILE',
  TEXTAREAMODAL: 'TEXTAREAMODAL',
  ELEMENT: 'ELEMENT',
  DATETIME: 'DATETIME',
  COLOR: 'COLOR',
  PICK: 'PICK',
  RESULT: 'RESULT',
  KEYBOARD: 'KEYBOARD',
  FONTSIZENUMBER: 'FONTSIZENUMBER',
  MODALBUTTON: 'MODALBUTTON',
  DEFAULTDATEPICKER: 'DEFAULTDATEPICKER',
  RANGEDATEPICKER: 'RANGEDATEPICKER',
  OPTIONSLIST: 'OPTIONSLIST',
  CV_IMAGE: 'CVIMAGE',
  CVPICK: 'CVPICK',
  GRID: 'GRID',
  SLIDER: 'SLIDER',
  DEFAULTPASSWORD: 'DEFAULTPASSWORD',
  PROCESS_PARAM: 'PROCESSPARAM',
  FACTORELEMENT: 'FACTORELEMENT',
  CONTENTPASTE: 'CONTENTPASTE',
  MOUSEPOSITION: 'MOUSEPOSITION',
  SCRIPTPARAMS: 'SCRIPTPARAMS',
  REMOTEPARAMS: 'REMOTEPARAMS',
  REMOTEFOLDERS: 'REMOTEFOLDERS',
  AIWORKFLOW: 'AIWORKFLOW',
} as const

export type FormType = (typeof FormType)[keyof typeof FormType]

/** In the order in which they stand: `editItem` inside the edit box, `extraItem` behind it. */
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
} as const satisfies Record<string, readonly FormType[]>

export const formTypeParts = ({ formType }: FormItem): string[] => formType?.type.split('_') ?? []

/** The types of variables that hold an open browser, workbook or document. */
export const objectVariableTypes: readonly string[] = ['Browser', 'ExcelObj', 'DocxObj']
export const numericVariableTypes: readonly string[] = ['Float', 'Int']
