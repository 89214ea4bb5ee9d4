/*
 * Builds the menus for the groups, elements and images of the library, and the dialogs that some
 * entries open. The type, "common" for elements or "cv" for images, selects the library, the texts
 * and the entries for adding something. Building a menu changes nothing: the work starts when the
 * `fn` of an entry is called. Most changes go through the library, which shows the success message
 * and loads its groups again.
 */
import type { ElementRecord, ElementType } from '@/api/console/elements'
import { t } from '@/foundation/i18n/i18n'
import { clipboardManager } from '@/foundation/platform/platform'
import { confirm, message, namePrompt, type MenuEntry } from '@/ui'
import { useProcessStore } from '../../project/document/process-store'
import { editElement, pickElement } from '../element-actions'
import type { LibraryGroup } from '../element-groups'
import { delCvItem, pickImage } from '../images/image-actions'
import { chooseAndUploadImage } from '../images/upload-image'
import { getElementLibrary } from '../get-element-library'

/**
 * A function, so that the texts are looked up each time a dialog opens. Both the dialog for a new
 * group and the one for renaming use it.
 */
const groupNameQuestion = () => ({
  label: t('name'),
  placeholder: t('elementManager.enterGroupName'),
  rules: { max: 20, message: t('donotExceedCharacters', { num: 20 }) },
})

export const addGroup = (type: ElementType) =>
  namePrompt.open({
    ...groupNameQuestion(),
    title: t('elementManager.createGroup'),
    record: { new: `${type} group of ${useProcessStore().project.id}` },
    save: getElementLibrary(type).addGroup,
  })

const renameGroup = (type: ElementType, { id, name }: LibraryGroup) =>
  namePrompt.open({
    ...groupNameQuestion(),
    title: t('elementManager.renameGroup'),
    record: `${type} group ${id}`,
    name,
    save: (newName) => getElementLibrary(type).renameGroup(id, newName),
  })

/**
 * Asks before deleting. The library then looks up the group by its id and deletes all elements
 * stored in it, whatever the tree displays at that moment.
 */
const delGroup = (type: ElementType, { id, name }: LibraryGroup) =>
  confirm({
    title: t(`elementManager.deleteGroupTitle.${type}`),
    content: t(`elementManager.deleteGroupQuestion.${type}`, { name }),
    closable: true,
    okButtonProps: { danger: true },
    onOk: () => getElementLibrary(type).deleteGroup(id),
  })

/**
 * `group` is the group as displayed, which can hold fewer elements than the group with the same id
 * in the library.
 */
export function createGroupMenu(type: ElementType, group: LibraryGroup): MenuEntry[] {
  const groupName = group.name
  const additions = {
    common: [{ name: t('pickupNewElement'), fn: () => pickElement({ groupName }) }],
    cv: [
      { name: t('cvPick.addImage'), fn: () => pickImage({ groupName, isContinue: true }) },
      { name: t('uploadImage'), fn: () => chooseAndUploadImage(groupName) },
    ],
  }
  // During a search, a group may be displayed without some of its elements. Don't offer to delete such a
  // group, because the hidden elements would be deleted, too.
  const isWhole = getElementLibrary(type).groups.some(
    ({ id, elements }) => id === group.id && elements.length === group.elements.length,
  )
  // If a search shows 2 of 5 elements, the entry for deleting is missing. An empty group can be
  // deleted, because 0 equals 0.
  return [
    { name: t('rename'), fn: () => renameGroup(type, group) },
    ...additions[type],
    ...(isWhole ? [{ name: t('elementManager.deleteGroup'), fn: () => delGroup(type, group) }] : []),
  ]
}

/**
 * Offers all groups of the library as targets, including those that a search hides. The group that
 * already contains the element is disabled.
 */
function moveEntry(type: ElementType, { id }: ElementRecord): MenuEntry {
  const library = getElementLibrary(type)
  const children = library.groups.map((group) => ({
    name: group.name,
    disabled: group.elements.some((element) => element.id === id),
    fn: () => library.moveElement(id, group.id),
  }))
  return { name: t('elementManager.moveTo'), children }
}

/** Converts a name to a valid name in Python, which can't contain "-" or "." or start with a digit. */
const asPythonName = (name: string) =>
  name.replace(/[^\p{ID_Continue}]+/gu, '_').replace(/^(?![\p{ID_Start}_])/u, '_')

/**
 * The name only becomes the variable, while the id is what refers to the element. A run of invalid
 * characters becomes a single "_", so "a -b" gives `a_b`. The success message waits for the
 * clipboard, so it doesn't appear if writing fails.
 */
async function copyReferenceCode({ id, name }: ElementRecord): Promise<void> {
  await clipboardManager.writeClipboardText(`${asPythonName(name)} = WinPick(h.element("${id}"))`)
  void message.success(t('common.copySuccess'))
}

/**
 * Only for elements, because the library is fixed to "common". There is no question here:
 * `deleteElement` passes the request to `deleteWithUses`.
 */
export const createDeleteElementEntry = ({ id }: ElementRecord): MenuEntry => ({
  name: t('elementManager.deleteElement'),
  fn: () => getElementLibrary('common').deleteElement(id),
})

export const elementMenu = (element: ElementRecord, showUses: () => void): MenuEntry[] => [
  { name: t('searchReference'), fn: showUses },
  moveEntry('common', element),
  { name: t('createCopy'), fn: () => getElementLibrary('common').copyElement(element.id) },
  { name: t('repick'), fn: () => editElement(element.id, { picksFirst: true }) },
  { name: t('cvPick.copyReference'), fn: () => copyReferenceCode(element) },
  createDeleteElementEntry(element),
]

/**
 * Unlike elements, images can't be duplicated or picked again from this menu, and they are deleted
 * through `delCvItem` instead of `createDeleteElementEntry`.
 */
export const createImageMenu = (image: ElementRecord, showUses: () => void): MenuEntry[] => [
  { name: t('searchReference'), fn: showUses },
  moveEntry('cv', image),
  { name: t('cvPick.copyReference'), fn: () => copyReferenceCode(image) },
  { name: t('cvPick.deleteImage'), fn: () => delCvItem(image.id) },
]
