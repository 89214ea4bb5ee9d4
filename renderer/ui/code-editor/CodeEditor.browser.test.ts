import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import CodeEditor from './CodeEditor.vue'

test('only what the user types is reported, also while the language service is down', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new Error('down')))
  const edits: string[] = []
  const props = { projectId: 'robot', baseUrl: '', height: '200px', value: 'first' }
  const { rerender } = render(CodeEditor, {
    props: { ...props, 'onUpdate:value': (text) => edits.push(text) },
  })
  await expect.element(page.getByText('first'), { timeout: 60_000 }).toBeVisible()

  await rerender({ value: 'second' })
  await expect.element(page.getByText('second')).toBeVisible()
  await expect.poll(() => document.querySelector('.squiggly-error')).not.toBeNull()
  expect(edits).toEqual([])

  await userEvent.keyboard('#')
  await expect.poll(() => edits).toEqual(['#second'])
}, 90_000)
