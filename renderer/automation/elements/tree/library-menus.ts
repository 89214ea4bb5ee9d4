import type { ElementRecord, ElementType } from '@/api/console/elements'
import { t } from '@/foundation/i18n/i18n'
import { clipboardManager } from '@/foundation/platform/platform'
import { confirm, message, namePrompt } from '@/ui'
import { editElement, pickElement } from '../element-actions'
import type { LibraryGroup } from '../element-groups'
import { delCvItem, pickImage } from '../images/image-actions'
import { chooseImageFile } from '../images/upload-image'
import { libraryOf } from '../library-of'
import type { MenuEntry } from './menu-entry'

const groupNameQuestion = () => ({
  label: t('name'),
  placeholder: t('elementManager.enterGroupName'),
  rules: { max: 20, message: t('donotExceedCharacters', { num: 20 }) },
})

export const addGroup = (type: ElementType) =>
  namePrompt.open({
    ...groupNameQuestion(),
    title: t('elementManager.createGroup'),
    save: libraryOf(type).addGroup,
  })

const renameGroup = (type: ElementType, { id, name }: LibraryGroup) =>
  namePrompt.open({
    ...groupNameQuestion(),
    title: t('elementManager.renameGroup'),
    name,
    save: (newName) => libraryOf(type).renameGroup(id, newName),
  })

const delGroup = (type: ElementType, { id, name }: LibraryGroup) =>
  confirm({
    title: t(`elementManager.deleteGroupTitle.${type}`),
    content: t(`elementManager.deleteGroupQuestion.${type}`, { name }),
    closable: true,
    okButtonProps: { danger: true },
    onOk: () => libraryOf(type).deleteGroup(id),
  })

export function groupMenu(type: ElementType, group: LibraryGroup): MenuEntry[] {
  const groupName = group.name
  const additions = {
    common: [{ label: t('pickupNewElement'), run: () => pickElement({ groupName }) }],
    cv: [
      { label: t('cvPick.addImage'), run: () => pickImage({ groupName, isContinue: true }) },
      { label: t('uploadImage'), run: () => chooseImageFile(groupName) },
    ],
  }
  return [
    { label: t('rename'), run: () => renameGroup(type, group) },
    ...additions[type],
    { label: t('elementManager.deleteGroup'), run: () => delGroup(type, group) },
  ]
}

function moveEntry(type: ElementType, { id }: ElementRecord): MenuEntry {
  const library = libraryOf(type)
  const children = library.groups.map((group) => ({
    label: group.name,
    disabled: group.elements.some((element) => element.id === id),
    run: () => library.moveElement(id, group.id),
  }))
  return { label: t('elementManager.moveTo'), children }
}

async function copyReferenceCode({ id, name }: ElementRecord): Promise<void> {
  await clipboardManager.writeClipboardText(`${name} = WinPick(h.element("${id}"))`)
  void message.success(t('common.copySuccess'))
}

export const deleteElementEntry = ({ id }: ElementRecord): MenuEntry => ({
  label: t('elementManager.deleteElement'),
  run: () => libraryOf('common').deleteElement(id),
})

export const elementMenu = (element: ElementRecord, showUses: () => void): MenuEntry[] => [
  { label: t('searchReference'), run: showUses },
  moveEntry('common', element),
  { label: t('createCopy'), run: () => libraryOf('common').copyElement(element.id) },
  { label: t('repick'), run: () => editElement(element.id, { picksFirst: true }) },
  deleteElementEntry(element),
]

export const imageMenu = (image: ElementRecord, showUses: () => void): MenuEntry[] => [
  { label: t('searchReference'), run: showUses },
  moveEntry('cv', image),
  { label: t('cvPick.copyReference'), run: () => copyReferenceCode(image) },
  { label: t('cvPick.deleteImage'), run: () => delCvItem(image.id) },
]
