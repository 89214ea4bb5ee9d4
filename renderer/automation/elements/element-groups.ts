import type { ValueItem } from '@/api/console/atoms'
import type { ElementGroup, ElementRecord } from '@/api/console/elements'

export interface LibraryGroup extends ElementGroup {
  elements: ElementRecord[]
}

/** How a parameter holds an element or an image. */
export const referenceTo = ({ id, name }: Pick<ElementRecord, 'id' | 'name'>): ValueItem => ({
  type: 'element',
  value: name,
  data: id,
})

/** Groups that are left empty are dropped. */
export const keepElements = (groups: readonly LibraryGroup[], keeps: (element: ElementRecord) => boolean) =>
  groups
    .map((group) => ({ ...group, elements: group.elements.filter(keeps) }))
    .filter(({ elements }) => elements.length > 0)

/** Names that were taken from a page may hold characters of no width. */
const nameHolds = (text: string) => (named: { name: string }) =>
  named.name
    .replace(/[\u200B-\u200D\uFEFF]/g, '')
    .toLowerCase()
    .includes(text.toLowerCase())

export const searchImages = (groups: readonly LibraryGroup[], text: string) =>
  text ? keepElements(groups, nameHolds(text)) : groups

/** A group whose own name matches is shown whole. */
export const searchElements = (groups: readonly LibraryGroup[], text: string) =>
  groups.flatMap((group) => (nameHolds(text)(group) ? group : keepElements([group], nameHolds(text))))
