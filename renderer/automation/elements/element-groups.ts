import type { ValueItem } from '@/api/console/atoms'
import type { ElementGroup, ElementRecord } from '@/api/console/elements'

export interface LibraryGroup extends ElementGroup {
  elements: ElementRecord[]
}

/** Creates the value that a parameter contains if it refers to an element or image. */
export const createElementReference = ({ id, name }: Pick<ElementRecord, 'id' | 'name'>): ValueItem => ({
  type: 'element',
  value: name,
  data: id,
})

/** Filters the elements of all groups, and removes groups without any remaining element. */
export const filterElements = (
  groups: readonly LibraryGroup[],
  isIncluded: (element: ElementRecord) => boolean,
): LibraryGroup[] =>
  groups
    .map((group) => ({ ...group, elements: group.elements.filter(isIncluded) }))
    .filter(({ elements }) => elements.length > 0)

/**
 * Returns a function that checks whether a name contains the text. Zero-width characters in the name are
 * ignored, because names that come from web pages can contain them.
 */
const nameHolds = (text: string) => (named: { name: string }) =>
  named.name
    .replace(/[\u200B-\u200D\uFEFF]/g, '')
    .toLowerCase()
    .includes(text.toLowerCase())

export const searchImages = (groups: readonly LibraryGroup[], text: string): readonly LibraryGroup[] =>
  text ? filterElements(groups, nameHolds(text)) : groups

/**
 * Returns all elements whose name contains the text, in their groups. If the name of a group contains the
 * text, all elements of this group are returned.
 */
export const searchElements = (groups: readonly LibraryGroup[], text: string) =>
  groups.flatMap((group) => (nameHolds(text)(group) ? group : filterElements([group], nameHolds(text))))
