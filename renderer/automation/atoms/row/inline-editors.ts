import type { FormItem, FormOption, FormValue } from '@/api/console/atoms'
import { t } from '@/foundation/i18n/i18n'
import { xor } from 'es-toolkit'
import { choosePaths } from '../../dialog-form/choose-paths'
import { getFormTypeParts, type FormType } from '../../flow/form-type'
import { getValueItems } from '../../flow/form-value'
import { joinTexts, toValueItems } from '../../values/value-items'
import { getChosenOptions, getDisplayedOptions } from '../controls/options'
import { useSharedDataStore } from '../controls/shared-data-store'
import {
  chooseSavedElement,
  findChosenElement,
  editChosenElement,
  isImageParameter,
  pickElementForParameter,
} from '../form/element-parameters'
import type { ValueSegment } from './description'

/** Lets the user edit a value. Returns the new value, or `undefined` if the user has cancelled. */
export type ValueEdit = () => FormValue | undefined | Promise<FormValue | undefined>

export interface ValueChoice {
  label: string
  isChosen?: boolean
  edit: ValueEdit
}

/**
 * How the list of actions displays a parameter value, and what happens when the user clicks this value:
 * either `menu` opens, or `edit` is called. Without both, the user can't edit the value there.
 */
interface InlineEditor {
  text: string
  icon?: string
  pictureUrl?: string
  menu?: ValueChoice[]
  onOpen?: () => Promise<void>
  edit?: ValueEdit
}

function menuOf(options: FormOption[], item: FormItem): ValueChoice[] {
  const chosen = getChosenOptions(item.value)
  return options.map(({ label, value }) => ({
    label,
    isChosen: chosen.includes(value),
    edit: () => (item.formType?.params?.multiple ? xor(chosen, [value]) : value),
  }))
}

function choiceEditor({ currentItem, text }: ValueSegment): InlineEditor {
  const menu = menuOf(getDisplayedOptions(currentItem), currentItem)
  // Credentials can't be changed directly in the list of actions, because only the parameter form loads the
  // list of credentials.
  if (currentItem.formType?.params?.filters?.includes('credential')) return { text }
  return menu.length > 0 ? { text, menu } : { text: '--' }
}

function fileEditor({ currentItem: { formType }, text }: ValueSegment): InlineEditor {
  const prompt = t(formType?.params?.file_type === 'folder' ? 'common.selectFolder' : 'common.selectFile')
  return {
    text: text === '--' ? prompt : text,
    icon: 'folder-open',
    edit: async () => (await choosePaths(formType?.params)) || undefined,
  }
}

function elementEditor({ currentItem, text, isEmpty }: ValueSegment): InlineEditor {
  const isImage = isImageParameter(currentItem)
  const name = t(isImage ? 'common.image' : 'common.element')
  const entry = (action: typeof pickElementForParameter, label: string) => ({
    label,
    edit: () => action(currentItem),
  })
  const menu = [
    entry(pickElementForParameter, t('common.pickSomething', { name })),
    entry(chooseSavedElement, t('common.selectSomething', { name })),
  ]
  if (isEmpty) {
    return {
      text: text && text !== '--' ? text : t('common.pickSomething', { name }),
      icon: isImage ? 'bottom-menu-img-manage' : 'bottom-menu-ele-manage',
      menu,
    }
  }
  if (getValueItems(currentItem.value)[0]?.type === 'element') {
    menu.unshift(entry(editChosenElement, t('common.editSomething', { name })))
  }
  return { text, menu, pictureUrl: findChosenElement(currentItem)?.imageUrl }
}

function sharedVariableEditor({ currentItem, text }: ValueSegment): InlineEditor {
  const shared = useSharedDataStore()
  void shared.getSharedVariables({ again: false })
  const menu = menuOf(shared.sharedVariables, currentItem)
  return {
    text: menu.find(({ isChosen }) => isChosen)?.label ?? text,
    menu,
    onOpen: shared.getSharedVariables,
  }
}

function sharedFileEditor({ currentItem, text }: ValueSegment): InlineEditor {
  const shared = useSharedDataStore()
  void shared.getSharedFiles({ again: false })
  return { text: shared.fileName(joinTexts(toValueItems(currentItem.value))) ?? text }
}

const editors: [FormType, (segment: ValueSegment) => InlineEditor][] = [
  ['FILE', fileEditor],
  ['PICK', elementEditor],
  ['CVPICK', elementEditor],
  ['RADIO', choiceEditor],
  ['SELECT', choiceEditor],
  // Long texts aren't displayed in the list of actions, because the description of an action has at most two
  // lines there.
  ['TEXTAREAMODAL', () => ({ text: '' })],
  ['REMOTEPARAMS', sharedVariableEditor],
  ['REMOTEFOLDERS', sharedFileEditor],
]

export function createInlineEditor(segment: ValueSegment): InlineEditor {
  const parts = getFormTypeParts(segment.currentItem)
  return editors.find(([kind]) => parts.includes(kind))?.[1](segment) ?? { text: segment.text }
}
