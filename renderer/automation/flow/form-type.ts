import type { FormItem } from '@/api/console/atoms'

/**
 * The parts of the controls with which the user edits parameters, in the order in which they are displayed.
 * Parts in `editItem` are displayed inside the text field, parts in `extraItem` next to the text field.
 */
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
/**
 * A part of the control with which the user edits a parameter. A control can have several parts. Then its
 * type contains their names, joined by "_", such as `INPUT_VARIABLE`.
 */
export type FormType = EditPart | ExtraPart | 'RESULT'

export const getFormTypeParts = ({ formType }: FormItem): string[] => formType?.type.split('_') ?? []

/** The types of variables that hold an open browser, workbook or document. */
export const objectVariableTypes: readonly string[] = ['Browser', 'ExcelObj', 'DocxObj']
export const numericVariableTypes: readonly string[] = ['Float', 'Int']
