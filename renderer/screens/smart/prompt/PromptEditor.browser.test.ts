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

test('Enter sends and empties the box, but not the one that ends a composition', async () => {
  const { box, onSubmit, question } = await mount(createPromptDocument([textNode('你好')]))
  box
    .element()
    .dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true }))
  expect(onSubmit).not.toHaveBeenCalled()
  await userEvent.keyboard('{Enter}')
  expect(onSubmit).toHaveBeenCalledExactlyOnceWith(createPromptDocument([textNode('你好')]))
  expect([question().user, box.element().textContent]).toEqual(['', ''])
})

test.each([
  ['an unpicked element', [textNode('click'), elementNode(createElementRef({ name: 'A' }))]],
  ['elements alone', [elementNode(createElementRef({ name: 'A', elementId: '1' }))]],
])('with %s, Enter neither sends nor breaks the line', async (_, nodes) => {
  const { box, onSubmit } = await mount(createPromptDocument(nodes))
  await userEvent.keyboard('{Enter}')
  expect(onSubmit).not.toHaveBeenCalled()
  expect(box.element().querySelectorAll('p')).toHaveLength(1)
})

test('a copied question comes back with its elements', async () => {
  const { paste, question } = await mount(createPromptDocument([textNode('former')]))
  const send = createElementRef({ name: 'Send', elementId: '1' })
  paste(JSON.stringify(createPromptDocument([textNode('click '), elementNode(send)])))
  expect(question()).toEqual({ user: 'click `Send`', elements: [send] })
})

test.each([
  { type: 'doc', content: [{ type: 'table' }] },
  { type: 'doc', content: [textNode('outside a paragraph')] },
  createPromptDocument([{ type: 'elementNode', attrs: { name: {} } }]),
  textNode('no document'),
])('%j is pasted as text', async (misfit) => {
  const { paste, question } = await mount()
  paste(JSON.stringify(misfit))
  expect(question().user).toBe(JSON.stringify(misfit))
})
