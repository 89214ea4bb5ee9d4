import type { FormItem, FormOption, FormValue } from '@/api/console/atoms'
import { t } from '@/foundation/i18n/i18n'
import { xor } from 'es-toolkit'
import { choosePaths } from '../../dialog-form/choose-paths'
import { formTypeParts, type FormType } from '../../flow/form-type'
import { piecesOf } from '../../flow/form-value'
import { textOf, toPieces } from '../../values/pieces'
import { chosenValues, optionsOf } from '../controls/options'
import { useSharedDataStore } from '../controls/shared-data-store'
import { chooseValue, chosenRecordOf, editChosen, picksImage, pickValue } from '../form/parameter-picks'
import type { ValueSegment } from './description'

/** Answers the new value, or nothing where the user gave up. */
export type Edit = () => FormValue | undefined | Promise<FormValue | undefined>

export interface ValueChoice {
  label: string
  isChosen?: boolean
  edit: Edit
}

/** How a value shows in its row, and what a click on it does: open a menu, edit at once, or nothing. */
interface InlineEditor {
  text: string
  icon?: string
  pictureUrl?: string
  menu?: ValueChoice[]
  onOpen?: () => Promise<void>
  edit?: Edit
}

function menuOf(options: FormOption[], item: FormItem): ValueChoice[] {
  const chosen = chosenValues(item.value)
  return options.map(({ label, value }) => ({
    label,
    isChosen: chosen.includes(value),
    edit: () => (item.formType?.params?.multiple ? xor(chosen, [value]) : value),
  }))
}

function choice({ currentItem, text }: ValueSegment): InlineEditor {
  const menu = menuOf(optionsOf(currentItem), currentItem)
  // A credential is chosen from the engine's list, which only the form loads.
  if (currentItem.formType?.params?.filters?.includes('credential')) return { text }
  return menu.length > 0 ? { text, menu } : { text: '--' }
}

function file({ currentItem: { formType }, text }: ValueSegment): InlineEditor {
  const prompt = t(formType?.params?.file_type === 'folder' ? 'common.selectFolder' : 'common.selectFile')
  return {
    text: text === '--' ? prompt : text,
    icon: 'folder-open',
    edit: async () => (await choosePaths(formType?.params)) || undefined,
  }
}

function element({ currentItem, text, isEmpty }: ValueSegment): InlineEditor {
  const isImage = picksImage(currentItem)
  const name = t(isImage ? 'common.image' : 'common.element')
  const entry = (action: typeof pickValue, label: string) => ({
    label,
    edit: () => action(currentItem),
  })
  const menu = [
    entry(pickValue, t('common.pickSomething', { name })),
    entry(chooseValue, t('common.selectSomething', { name })),
  ]
  if (isEmpty) {
    return {
      text: text && text !== '--' ? text : t('common.pickSomething', { name }),
      icon: isImage ? 'bottom-menu-img-manage' : 'bottom-menu-ele-manage',
      menu,
    }
  }
  if (piecesOf(currentItem.value)[0]?.type === 'element') {
    menu.unshift(entry(editChosen, t('common.editSomething', { name })))
  }
  return { text, menu, pictureUrl: chosenRecordOf(currentItem)?.imageUrl }
}

function sharedVariable({ currentItem, text }: ValueSegment): InlineEditor {
  const shared = useSharedDataStore()
  void shared.getSharedVariables({ again: false })
  const menu = menuOf(shared.sharedVariables, currentItem)
  return {
    text: menu.find(({ isChosen }) => isChosen)?.label ?? text,
    menu,
    onOpen: shared.getSharedVariables,
  }
}

function sharedFile({ currentItem, text }: ValueSegment): InlineEditor {
  const shared = useSharedDataStore()
  void shared.getSharedFiles({ again: false })
  return { text: shared.fileName(textOf(toPieces(currentItem.value))) ?? text }
}

const editors: [FormType, (segment: ValueSegment) => InlineEditor][] = [
  ['FILE', file],
  ['PICK', element],
  ['CVPICK', element],
  ['RADIO', choice],
  ['SELECT', choice],
  // A long text has no place in one line.
  ['TEXTAREAMODAL', () => ({ text: '' })],
  ['REMOTEPARAMS', sharedVariable],
  ['REMOTEFOLDERS', sharedFile],
]

export function inlineEditor(segment: ValueSegment): InlineEditor {
  const parts = formTypeParts(segment.currentItem)
  return editors.find(([kind]) => parts.includes(kind))?.[1](segment) ?? { text: segment.text }
}
