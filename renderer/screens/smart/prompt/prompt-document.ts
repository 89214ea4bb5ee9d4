import type { JSONContent } from '@tiptap/vue-3'
import { uniqBy } from 'es-toolkit'
import type { ElementRef, PromptRequest } from '@/api/console/smart'

/**
 * A question to the language model, as the text field stores it: paragraphs with text, references to screen
 * elements, and descriptions in brackets.
 */
export type PromptDocument = JSONContent

export const createElementRef = (known: Partial<ElementRef> = {}): ElementRef => ({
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

export const createPromptDocument = (...paragraphs: JSONContent[][]): PromptDocument => ({
  type: 'doc',
  content: (paragraphs.length ? paragraphs : [[]]).map((content) => ({ type: 'paragraph', content })),
})

const inlineNodesOf = ({ content = [] }: PromptDocument) =>
  content.flatMap((block) => (block.type === 'paragraph' && block.content) || [])

const elementsOf = (document: PromptDocument) =>
  inlineNodesOf(document).flatMap(({ type, attrs }) =>
    type === 'elementNode' ? createElementRef(attrs) : [],
  )

function textOfNode({ type, text = '', content = [], attrs }: JSONContent): string {
  if (type === 'descriptionNode') return content.map((child) => child.text ?? '').join('')
  if (type === 'filePathNode') return attrs?.path ?? ''
  return type === 'text' ? text : ''
}

/**
 * Returns whether a question contains no text. A question that consists only of references to screen elements
 * counts as empty, because it asks nothing.
 */
export const isEmptyPrompt = (document: PromptDocument) =>
  !inlineNodesOf(document).map(textOfNode).join('').trim()

export const hasUnpickedElement = (document: PromptDocument) =>
  elementsOf(document).some(({ elementId }) => !elementId)

export function parseElementPrompt(document: PromptDocument): PromptRequest {
  const parts = inlineNodesOf(document).map((node) =>
    node.type === 'elementNode' ? `\`${node.attrs?.name}\`` : textOfNode(node),
  )
  return {
    user: parts.join('').trim(),
    elements: uniqBy(elementsOf(document), ({ elementId, xpath }) => elementId || xpath),
  }
}

/**
 * Converts text to the document format of the text field, with one paragraph per line. `createNode` returns
 * the document node for a match of the pattern, or undefined if the match stays plain text.
 */
function toDocument(
  text: string,
  pattern: RegExp,
  createNode: (match: RegExpExecArray) => JSONContent | undefined,
) {
  function inlineNodes(line: string): JSONContent[] {
    const nodes: JSONContent[] = []
    let textStart = 0
    for (const match of line.matchAll(pattern)) {
      const node = createNode(match)
      if (!node) continue
      nodes.push(textNode(line.slice(textStart, match.index)), node)
      textStart = match.index + match[0].length
    }
    return [...nodes, textNode(line.slice(textStart))].filter((node) => node.text !== '')
  }

  const paragraphs: JSONContent[][] = []
  for (const line of text.split(/\r?\n/)) {
    if (line.trim()) paragraphs.push(inlineNodes(line))
    else if (paragraphs.at(-1)?.length) paragraphs.push([])
  }
  return createPromptDocument(...paragraphs)
}

const findByName = (elements: ElementRef[], name?: string) =>
  elements.findLast((element) => element.name === name)

/**
 * Converts the text of a sent question back to the document format of the text field. Names in backticks
 * become references to screen elements again.
 */
export const promptTextToDocument = (text: string, elements: ElementRef[]) =>
  toDocument(text, /`([^`]+)`/g, ([, name]) => {
    const element = findByName(elements, name)
    return element && elementNode(element)
  })

/**
 * Converts a question that the language model has improved to the document format of the text field. The
 * model writes references to screen elements as `{name}` or `{name:id}`, and descriptions as `[text]`.
 */
export function newPromptToDocument(answer: string, elements: ElementRef[]): PromptDocument {
  const prompt = /```new_prompt([^]*?)```/.exec(answer)?.[1] ?? answer
  return toDocument(
    prompt.trim(),
    /`(?:\{([^}:]+)(?::([^}]*))?\}|\[([^\]]+)\])`/g,
    ([, name = '', elementId = '', description]) =>
      description
        ? descriptionNode(description)
        : elementNode(findByName(elements, name) ?? createElementRef({ name, elementId })),
  )
}
