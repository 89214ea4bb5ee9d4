/*
 * Defines for Tiptap which nodes a question can contain, how each is written to HTML and read
 * back, and which Vue component draws it. The node names must match the types that
 * `prompt-document` creates, and each `parseHTML` selector must match the tag that `renderHTML`
 * writes.
 */
import { Node, VueNodeViewRenderer, type Attribute } from '@tiptap/vue-3'
import { kebabCase, mapValues } from 'es-toolkit'
import { t } from '@/foundation/i18n/i18n'
import DescriptionNode from './DescriptionNode.vue'
import ElementNode from './ElementNode.vue'
import { createElementRef } from './prompt-document'

/**
 * `mapValues` passes the default value and the field name, so `imageUrl` becomes the HTML
 * attribute `data-image-url`. `validate` makes the editor refuse JSON in which the value isn't a
 * string, such as `name: {}`.
 */
const dataAttribute = (defaultValue: string, name: string): Attribute => ({
  default: defaultValue,
  validate: 'string',
  parseHTML: (element) => element.getAttribute(`data-${kebabCase(name)}`),
  renderHTML: (attributes) => ({ [`data-${kebabCase(name)}`]: attributes[name] }),
})

// Settings for parts of a line, such as references to screen elements. In HTML, these parts must be `span`
// tags, because the browser ends a paragraph when it reads a `div`.
const inline = { group: 'inline', inline: true }

export const promptNodes = [
  Node.create({ name: 'doc', topNode: true, content: 'paragraph+' }),
  Node.create({
    name: 'paragraph',
    content: 'inline*',
    parseHTML: () => [{ tag: 'p' }],
    renderHTML: () => ['p', 0],
    // Enter alone sends the question, so a new paragraph needs its own shortcut.
    addKeyboardShortcuts: () => ({ 'Shift-Enter': ({ editor }) => editor.commands.splitBlock() }),
  }),
  Node.create({ name: 'text', group: 'inline' }),
  Node.create({
    ...inline,
    name: 'elementNode',
    atom: true,
    addAttributes: () => mapValues(createElementRef({ name: t('smartComponent.targetArea') }), dataAttribute),
    parseHTML: () => [{ tag: '[data-type="element"]' }],
    renderHTML: ({ HTMLAttributes }) => ['span', { 'data-type': 'element', ...HTMLAttributes }],
    addNodeView: () => VueNodeViewRenderer(ElementNode),
  }),
  Node.create({
    ...inline,
    name: 'descriptionNode',
    content: 'text*',
    parseHTML: () => [{ tag: '[data-type="description"]' }],
    renderHTML: () => ['span', { 'data-type': 'description' }, 0],
    addNodeView: () => VueNodeViewRenderer(DescriptionNode),
  }),
]
