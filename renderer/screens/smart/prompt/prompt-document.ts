import type { JSONContent } from '@tiptap/vue-3'
import { uniqBy } from 'es-toolkit'
import type { ElementRef, PromptRequest } from '@/api/console/smart'

/** Paragraphs of texts, element nodes and description nodes. */
export type PromptDocument = JSONContent

export const elementRef = (known: Partial<ElementRef> = {}): ElementRef => ({
  name: '',
  imageUrl: '',
  xpath: '',
  outerHtml: '',
  elementId: '',
  ...known,
})

export const textNode = (text: string): JSONContent => ({ type: 'text', text })
export const elementNode = (attrs: ElementRef): JSONContent => ({ type: 'elementNode', attrs })
export const descriptionNode = (text: string): JSONContent => ({
  type: 'descriptionNode',
  content: [textNode(text)],
})

export const documentOf = (...paragraphs: JSONContent[][]): PromptDocument => ({
  type: 'doc',
  content: (paragraphs.length ? paragraphs : [[]]).map((content) => ({ type: 'paragraph', content })),
})

const inlineNodesOf = ({ content = [] }: PromptDocument) =>
  content.flatMap((block) => (block.type === 'paragraph' && block.content) || [])

const elementsOf = (document: PromptDocument) =>
  inlineNodesOf(document).flatMap(({ type, attrs }) => (type === 'elementNode' ? elementRef(attrs) : []))

function writtenText({ type, text = '', content = [], attrs }: JSONContent): string {
  if (type === 'descriptionNode') return content.map((child) => child.text ?? '').join('')
  if (type === 'filePathNode') return attrs?.path ?? ''
  return type === 'text' ? text : ''
}

/** Elements alone ask nothing. */
export const isEmptyPrompt = (document: PromptDocument) =>
  !inlineNodesOf(document).map(writtenText).join('').trim()

export const hasUnpickedElement = (document: PromptDocument) =>
  elementsOf(document).some(({ elementId }) => !elementId)

export function parseElementPrompt(document: PromptDocument): PromptRequest {
  const parts = inlineNodesOf(document).map((node) =>
    node.type === 'elementNode' ? `\`${node.attrs?.name}\`` : writtenText(node),
  )
  return {
    user: parts.join('').trim(),
    elements: uniqBy(elementsOf(document), ({ elementId, xpath }) => elementId || xpath),
  }
}

/** `nodeOf` says what a match of the pattern stands for; without an answer it stays text. */
function toDocument(text: string, marks: RegExp, nodeOf: (mark: RegExpExecArray) => JSONContent | undefined) {
  function inlineNodes(line: string): JSONContent[] {
    const nodes: JSONContent[] = []
    let read = 0
    for (const mark of line.matchAll(marks)) {
      const node = nodeOf(mark)
      if (!node) continue
      nodes.push(textNode(line.slice(read, mark.index)), node)
      read = mark.index + mark[0].length
    }
    return [...nodes, textNode(line.slice(read))].filter((node) => node.text !== '')
  }

  const paragraphs: JSONContent[][] = []
  for (const line of text.split(/\r?\n/)) {
    if (line.trim()) paragraphs.push(inlineNodes(line))
    else if (paragraphs.at(-1)?.length) paragraphs.push([])
  }
  return documentOf(...paragraphs)
}

const named = (elements: ElementRef[], name?: string) => elements.findLast((element) => element.name === name)

/** A question that was sent, as it was written. */
export const promptTextToDocument = (text: string, elements: ElementRef[]) =>
  toDocument(text, /`([^`]+)`/g, ([, name]) => {
    const element = named(elements, name)
    return element && elementNode(element)
  })

/** The model writes an element as `{name}` or `{name:id}`, and a description as `[text]`. */
export function newPromptToDocument(answer: string, elements: ElementRef[]): PromptDocument {
  const prompt = /```new_prompt([^]*?)```/.exec(answer)?.[1] ?? answer
  return toDocument(
    prompt.trim(),
    /`(?:\{([^}:]+)(?::([^}]*))?\}|\[([^\]]+)\])`/g,
    ([, name = '', elementId = '', description]) =>
      description
        ? descriptionNode(description)
        : elementNode(named(elements, name) ?? elementRef({ name, elementId })),
  )
}
