import type { ValueItem } from '@/api/console/atoms'
import { isTag, tagValueKinds } from '../dialog-form/value-tag'
import { toEditorContent, countCaretPositions, createTextItem, type CaretRange } from './value-items'

/**
 * Creates a variable tag, which represents a variable or element in the text. The tag is an empty image. With
 * other HTML elements, input methods insert text twice, or deleting the tag also deletes the line break
 * before it.
 */
function createValueTag({ type, value, data }: ValueItem): HTMLElement {
  const tag = document.createElement('img')
  Object.assign(tag, { src: '', alt: '', draggable: false, className: 'ui-at' })
  if (data) tag.dataset.id = data
  Object.assign(tag.dataset, { category: type, name: value })
  tag.ariaLabel = value
  return tag
}

function readValueTag({ dataset: { category, name = '', id } }: HTMLElement): ValueItem {
  const type = tagValueKinds.find((kind) => kind === category) ?? 'var'
  return id ? { type, value: name, data: id } : { type, value: name }
}

/**
 * Whether the content ends with a line break. Browsers don't display the last line break of a text, so the
 * editor needs an additional one.
 */
const endsOpen = (content: readonly ValueItem[]) => content.at(-1)?.value.endsWith('\n') === true

/** Displays the content in the editor. HTML in the content has no effect and is displayed as text. */
export function displayContent(editor: HTMLElement, content: readonly ValueItem[]): void {
  editor.replaceChildren(...content.map((piece) => (isTag(piece) ? createValueTag(piece) : piece.value)))
  if (endsOpen(content)) editor.append(document.createElement('br'))
}

function readNodes(parent: Node, read: ValueItem[] = []): ValueItem[] {
  for (const node of parent.childNodes) {
    if (node instanceof Text) read.push(createTextItem(node.data))
    else if (node instanceof HTMLBRElement) read.push(createTextItem('\n'))
    else if (node instanceof HTMLElement && node.classList.contains('ui-at')) read.push(readValueTag(node))
    else {
      const startsLine = node instanceof HTMLDivElement && read.length > 0 && !endsOpen(read)
      if (startsLine) read.push(createTextItem('\n'))
      readNodes(node, read)
    }
  }
  return read
}

export function parseEditorValue(editor: HTMLElement): ValueItem[] {
  const content = toEditorContent(readNodes(editor))
  const last = content.at(-1)
  if (last && endsOpen(content)) last.value = last.value.slice(0, -1)
  return toEditorContent(content)
}

/**
 * Returns the range that is selected in the editor, or `undefined` if the selection is elsewhere on the page.
 */
export function getSelectedRange(editor: HTMLElement): CaretRange | undefined {
  const selection = getSelection()
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined
  if (!range || !editor.contains(range.commonAncestorContainer)) return undefined
  const stepsTo = (node: Node, offset: number) => {
    const before = new Range()
    before.setStart(editor, 0)
    before.setEnd(node, offset)
    return countCaretPositions(readNodes(before.cloneContents()))
  }
  return {
    from: stepsTo(range.startContainer, range.startOffset),
    to: stepsTo(range.endContainer, range.endOffset),
  }
}

/**
 * Places the caret at a position in the editor. Call this function directly after `displayContent`, because
 * typing can change the DOM nodes in the editor, and then the position would be wrong.
 */
export function placeCaret(editor: HTMLElement, position: number): void {
  let left = position
  for (const [index, node] of [...editor.childNodes].entries()) {
    if (node instanceof Text && left <= node.length) return getSelection()?.collapse(node, left)
    if (left === 0) return getSelection()?.collapse(editor, index)
    left -= node instanceof Text ? node.length : 1
  }
  getSelection()?.collapse(editor, editor.childNodes.length)
}
