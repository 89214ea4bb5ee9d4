/*
 * Checks in a real browser how the question field reacts to the keyboard and the clipboard.
 * `mount` renders the field with a ref in the place of its parent, so an update from the editor
 * comes back to it as its new `value`. The tests then press keys or dispatch events on the text
 * box, and read the outcome from the submit spy or from the ref, parsed by `parseElementPrompt`.
 */
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { h, shallowRef } from 'vue'
import {
  createPromptDocument,
  elementNode,
  createElementRef,
  parseElementPrompt,
  textNode,
} from './prompt-document'
import PromptEditor from './PromptEditor.vue'

async function mount(start = createPromptDocument()) {
  const prompt = shallowRef(start)
  const onSubmit = vi.fn()
  // The render function reads `prompt.value`, so each assignment to the ref renders the editor
  // again with the new document.
  const editor = () =>
    h(PromptEditor, { value: prompt.value, 'onUpdate:value': (next) => (prompt.value = next), onSubmit })
  render({ render: editor }, { global: { plugins: [createPinia()] } })
  const box = page.getByRole('textbox')
  await box.click()

  function paste(text: string): void {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/plain', text)
    box
      .element()
      .dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  }
  return { box, onSubmit, paste, question: () => parseElementPrompt(prompt.value) }
}

test("if Enter confirms the text of an input method (IME), the question isn't sent", async () => {
  const { box, onSubmit, question } = await mount(createPromptDocument([textNode('你好')]))
  // The event is built by hand because `isComposing` has to be set, which marks the key as part of
  // a running text input.
  box
    .element()
    .dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true }))
  expect(onSubmit).not.toHaveBeenCalled()
  await userEvent.keyboard('{Enter}')
  // A plain Enter does send the same question. Otherwise the check above would also pass for a
  // field that ignores Enter.
  expect(onSubmit).toHaveBeenCalledExactlyOnceWith(createPromptDocument([textNode('你好')]))
  expect([question().user, box.element().textContent]).toEqual(['', ''])
})

test.each([
  ['an element is not selected yet', [textNode('click'), elementNode(createElementRef({ name: 'A' }))]],
  ['no text', [elementNode(createElementRef({ name: 'A', elementId: '1' }))]],
])(
  "if a question to the language model is incomplete (%s), the Enter key doesn't send the question",
  async (_, nodes) => {
    const { box, onSubmit } = await mount(createPromptDocument(nodes))
    await userEvent.keyboard('{Enter}')
    expect(onSubmit).not.toHaveBeenCalled()
    // Enter must not split the paragraph either, so there is still exactly one.
    expect(box.element().querySelectorAll('p')).toHaveLength(1)
  },
)

test('if the user pastes a copied question, the question still contains its screen elements', async () => {
  const { paste, question } = await mount(createPromptDocument([textNode('former')]))
  const send = createElementRef({ name: 'Send', elementId: '1' })
  // The expected question lacks `former`, because a pasted question replaces the content of the
  // field.
  paste(JSON.stringify(createPromptDocument([textNode('click '), elementNode(send)])))
  expect(question()).toEqual({ user: 'click `Send`', elements: [send] })
})

test.each([
  { type: 'doc', content: [{ type: 'table' }] },
  { type: 'doc', content: [textNode('outside a paragraph')] },
  createPromptDocument([{ type: 'elementNode', attrs: { name: {} } }]),
  textNode('no document'),
])(
  "if the pasted JSON isn't a valid question, the editor inserts the JSON as plain text: %j",
  async (invalidQuestion) => {
    const { paste, question } = await mount()
    paste(JSON.stringify(invalidQuestion))
    expect(question().user).toBe(JSON.stringify(invalidQuestion))
  },
)
