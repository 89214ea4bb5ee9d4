/*
 * Mounts the code editor in a browser and plays its parent component: `rerender` passes a new text
 * down, and the `onUpdate:value` callback records what the editor emits. The tests check that a
 * text set by the parent emits nothing, and that Ctrl+Z still works after a replaced text or a
 * closed document. `fetch` is stubbed to fail, so no language server is needed.
 */
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import CodeEditor from './CodeEditor.vue'

test('the code editor emits a change only if the user types, not if the parent component sets a new text', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new Error('down')))
  const edits: string[] = []
  const props = { projectId: 'robot', baseUrl: '', height: '200px', value: 'first' }
  const { rerender } = render(CodeEditor, {
    props: { ...props, 'onUpdate:value': (text) => edits.push(text) },
  })
  await expect.element(page.getByText('first'), { timeout: 60_000 }).toBeVisible()

  await rerender({ value: 'second' })
  await expect.element(page.getByText('second')).toBeVisible()
  // The marker appears only after the failed requests, so the editor has had time to emit 'second'
  // before the check that it emitted nothing.
  await expect.poll(() => document.querySelector('.squiggly-error')).not.toBeNull()
  expect(edits).toEqual([])

  await userEvent.keyboard('#')
  await expect.poll(() => edits).toEqual(['#second'])
}, 90_000)

test('if the parent component replaces the code that the user typed, Ctrl+Z restores the typed code', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new Error('down')))
  let text = 'first'
  const props = { projectId: 'robot', baseUrl: '', height: '200px', documentId: 'replaced', value: text }
  const { rerender } = render(CodeEditor, {
    props: { ...props, 'onUpdate:value': (typed) => (text = typed) },
  })
  await expect.element(page.getByText('first'), { timeout: 60_000 }).toBeVisible()
  await userEvent.keyboard('#')
  await expect.poll(() => text).toBe('#first')
  // The parent first passes the typed text back, then sets its own text with other line endings.
  // One Ctrl+Z must undo both the new text and its line endings.
  await rerender({ value: '#first' })
  await rerender({ value: 'theirs\r\nfrom Windows' })
  await expect.element(page.getByText('theirs')).toBeVisible()
  expect(text).toBe('#first')
  // `text` is already '#first', so it is cleared to make sure that the poll below passes only if
  // undoing emits the text again.
  text = ''
  await userEvent.keyboard('{Control>}z{/Control}')
  await expect.poll(() => text).toBe('#first')
}, 90_000)

test('if the user returns to a document in the code editor, Ctrl+Z still undoes the earlier typing', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new Error('down')))
  const show = async (documentId: string, value: string) => {
    let text = value
    const props = { projectId: 'robot', baseUrl: '', height: '200px', documentId, value }
    const { unmount } = render(CodeEditor, {
      props: { ...props, 'onUpdate:value': (typed) => (text = typed) },
    })
    await expect.element(page.getByText(value), { timeout: 60_000 }).toBeVisible()
    return { unmount, text: () => text }
  }
  const first = await show('one', 'first')
  await userEvent.keyboard('#')
  await expect.poll(first.text).toBe('#first')
  await first.unmount()
  await (await show('two', 'second')).unmount()

  const again = await show('one', '#first')
  await userEvent.keyboard('{Control>}z{/Control}')
  await expect.poll(again.text).toBe('first')
  await again.unmount()

  // The kept model contains 'first' after the undo above. Setting 'changed' replaces that text in
  // an undoable step, so one Ctrl+Z brings 'first' back.
  const changed = await show('one', 'changed')
  await userEvent.keyboard('{Control>}z{/Control}')
  await expect.poll(changed.text).toBe('first')
}, 90_000)
