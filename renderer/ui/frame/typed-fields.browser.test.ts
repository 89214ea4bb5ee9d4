import { createDeferred } from '@/foundation/helpers/promises'
import { keepFor } from '@/foundation/page/kept-work'
import { defineModal, useOpenedModals } from '@/foundation/page/modals'
import { guardUnsaved, isAnythingUnsaved, keepUnsaved, mayLeave } from '@/foundation/page/unsaved'
import { FormItem, Input, InputPassword } from 'ant-design-vue'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { computed, defineComponent, h, reactive } from 'vue'
import ConfigProvider from './ConfigProvider.vue'
import { Form } from './form'
import SendingDialog from './SendingDialog.vue'

let owner = 'ann'
let answer = createDeferred<boolean>()
const note = () => page.getByRole('textbox', { name: 'Note' })

/** As anyone would write it who knows nothing of unsaved work. */
const NoteDialog = defineComponent({
  props: { team: String, hasSecret: Boolean },
  setup(props) {
    const team = computed(() => ({ name: props.team }))
    const fields = reactive({ note: 'From the service', file: null as File | null, secret: '', team })
    const attach = () => (fields.file = new File(['text'], 'a.txt'))
    return () =>
      h(SendingDialog, { title: `Note to ${props.team}`, send: () => answer.promise }, () =>
        h(Form, { model: fields }, () => [
          h(FormItem, { name: 'note' }, () =>
            h(Input, {
              value: fields.note,
              'aria-label': 'Note',
              'onUpdate:value': (text: string) => (fields.note = text),
            }),
          ),
          h('button', { type: 'button', onClick: attach }, fields.file?.name ?? 'Attach'),
          props.hasSecret && h(InputPassword),
        ]),
      )
  },
})
const noteDialog = defineModal<{ team: string; hasSecret?: boolean }>(async () => ({ default: NoteDialog }))

const folder = defineModal<{ year: number }>(async () => ({ default: () => null }))

async function reopen(question: Parameters<typeof noteDialog.open>[0], year?: number): Promise<void> {
  for (const modal of [...useOpenedModals()]) modal.remove()
  await expect.element(note()).not.toBeInTheDocument()
  if (year) void folder.open({ year })
  void noteDialog.open(question)
  await expect.element(note()).toBeVisible()
}

beforeEach(() => {
  sessionStorage.clear()
  owner = 'ann'
  answer = createDeferred()
  keepFor({ id: () => owner, find: async () => undefined })
  render(ConfigProvider)
})
afterEach(() => [...useOpenedModals()].forEach((modal) => modal.remove()))

test('what is typed into any dialog that sends comes back to its own question and account, once', async () => {
  await reopen({ team: 'Sales' })
  await note().click()
  expect(isAnythingUnsaved()).toBe(false)
  await note().fill('Typed')
  await page.getByRole('button', { name: 'Attach' }).click()
  expect(await mayLeave('screen')).toBe(false)
  expect(keepUnsaved()).toContain('"Note to Sales"')

  await reopen({ team: 'Support' })
  await expect.element(note()).toHaveValue('From the service')
  owner = 'bob'
  await reopen({ team: 'Sales' })
  await expect.element(note()).toHaveValue('From the service')
  owner = 'ann'
  await reopen({ team: 'Sales' })
  await expect.element(note()).toHaveValue('Typed')
  // A file can't wait, and nothing must look like it.
  await expect.element(page.getByRole('button', { name: 'Attach' })).toBeVisible()
  expect(isAnythingUnsaved()).toBe(true)
  await reopen({ team: 'Sales' })
  await expect.element(note()).toHaveValue('From the service')
})

test('what is asked over one dialog does not come back over another', async () => {
  await reopen({ team: 'Sales' }, 2025)
  await note().fill('Typed')
  keepUnsaved()
  await reopen({ team: 'Sales' }, 2026)
  await expect.element(note()).toHaveValue('From the service')
  await reopen({ team: 'Sales' }, 2025)
  await expect.element(note()).toHaveValue('Typed')
})

test('another page in this window keeps it too, unless the user stays; what was sent is not unsaved', async () => {
  const stop = guardUnsaved({ isDirty: () => true, settle: () => false })
  await reopen({ team: 'Sales' })
  await note().fill('Typed')
  expect([await mayLeave('page'), sessionStorage.length]).toEqual([false, 0])
  stop()
  expect(await mayLeave('page')).toBe(true)
  await reopen({ team: 'Sales' })
  await expect.element(note()).toHaveValue('Typed')

  await page.getByRole('button', { name: 'OK' }).click()
  // A send may lead to another screen by itself, and the session may end under it.
  expect([await mayLeave('screen'), isAnythingUnsaved()]).toEqual([true, true])
  answer.resolve(true)
  await expect.poll(isAnythingUnsaved).toBe(false)
  expect(keepUnsaved()).toBe('')
})

test('nothing beside a password is written down, and the user is told', async () => {
  await reopen({ team: 'Sales', hasSecret: true })
  await note().fill('My password is rose')
  expect(keepUnsaved()).toContain('may be missing')
  expect(JSON.stringify(sessionStorage)).not.toContain('rose')
})
