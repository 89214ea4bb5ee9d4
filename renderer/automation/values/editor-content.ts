import type { ValueItem } from '@/api/console/atoms'
import { isTag, tagValueKinds } from '../dialog-form/value-tag'
import { contentOf, lengthOf, textPiece, type Span } from './pieces'

/**
 * An image that has nothing to show but its `::before`. The caret passes it in one step, and one key deletes it
 * alone; behind a rule or a locked text an input method would start twice, or the line feed before it go too.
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

/** A line break at the very end is not shown as one: it only keeps the last line open. */
const endsOpen = (content: readonly ValueItem[]) => content.at(-1)?.value.endsWith('\n') === true

/** Builds nodes, so that nothing in a value can become markup. */
export function drawContent(editor: HTMLElement, content: readonly ValueItem[]): void {
  editor.replaceChildren(...content.map((piece) => (isTag(piece) ? createValueTag(piece) : piece.value)))
  if (endsOpen(content)) editor.append(document.createElement('br'))
}

function readNodes(parent: Node, read: ValueItem[] = []): ValueItem[] {
  for (const node of parent.childNodes) {
    if (node instanceof Text) read.push(textPiece(node.data))
    else if (node instanceof HTMLBRElement) read.push(textPiece('\n'))
    else if (node instanceof HTMLElement && node.classList.contains('ui-at')) read.push(readValueTag(node))
    else {
      const startsLine = node instanceof HTMLDivElement && read.length > 0 && !endsOpen(read)
      if (startsLine) read.push(textPiece('\n'))
      readNodes(node, read)
    }
  }
  return read
}

export function parseEditorValue(editor: HTMLElement): ValueItem[] {
  const content = contentOf(readNodes(editor))
  const last = content.at(-1)
  if (last && endsOpen(content)) last.value = last.value.slice(0, -1)
  return contentOf(content)
}

/** Nothing while the page's selection is elsewhere. */
export function selectedSpan(editor: HTMLElement): Span | undefined {
  const selection = getSelection()
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined
  if (!range || !editor.contains(range.commonAncestorContainer)) return undefined
  const stepsTo = (node: Node, offset: number) => {
    const before = new Range()
    before.setStart(editor, 0)
    before.setEnd(node, offset)
    return lengthOf(readNodes(before.cloneContents()))
  }
  return {
    from: stepsTo(range.startContainer, range.startOffset),
    to: stepsTo(range.endContainer, range.endOffset),
  }
}

/** For an editor as `drawContent` leaves it. */
export function placeCaret(editor: HTMLElement, steps: number): void {
  let left = steps
  for (const [index, node] of [...editor.childNodes].entries()) {
    if (node instanceof Text && left <= node.length) return getSelection()?.collapse(node, left)
    if (left === 0) return getSelection()?.collapse(editor, index)
    left -= node instanceof Text ? node.length : 1
  }
  getSelection()?.collapse(editor, editor.childNodes.length)
}
