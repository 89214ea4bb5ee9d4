import { createDeferred } from '@/foundation/helpers/promises'
import { setUnsavedWorkOwner } from '@/foundation/page/stored-unsaved-work'
import { defineModal, getOpenModals } from '@/foundation/page/modals'
import {
  registerUnsavedWork,
  hasUnsavedWork,
  storeAndReportPageWork,
  saveUnsavedWorkOrAsk,
} from '@/foundation/page/unsaved-work'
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
const place = () => page.getByRole('textbox', { name: 'Place' })

/** An ordinary dialog, without any code for unsaved work. */
const NoteDialog = defineComponent({
  props: {
    team: { type: String, required: true },
    isNew: Boolean,
    isBare: Boolean,
    stored: Object,
    hasSecret: Boolean,
  },
  setup(props) {
    const team = computed(() => ({ name: props.team }))
    const place = props.isBare ? {} : { place: 'Bonn' }
    const texts: NoteQuestion['stored'] = { note: 'From the service', ...place, ...props.stored }
    const fields = reactive({ ...texts, file: null as File | null, secret: '', team })
    const record = props.isNew ? { new: props.team } : props.team
    const input = (name: 'note' | 'place', label: string) =>
      h(Input, {
        value: fields[name],
        'aria-label': label,
        'onUpdate:value': (text: string) => (fields[name] = text),
      })
    const attach = () => (fields.file = new File(['text'], 'a.txt'))
    return () =>
      h(SendingDialog, { title: `Note to ${props.team}`, record, send: () => answer.promise }, () =>
        h(Form, { model: fields }, () => [
          h(FormItem, { name: 'note' }, () => input('note', 'Note')),
          h(FormItem, { name: 'place' }, () => input('place', 'Place')),
          h('button', { type: 'button', onClick: attach }, fields.file?.name ?? 'Attach'),
          props.hasSecret && h(InputPassword),
        ]),
      )
  },
})
interface NoteQuestion {
  team: string
  isNew?: boolean
  /** Whether the field `place` is missing in the stored note. */
  isBare?: boolean
  stored?: { note?: string; place?: string }
  hasSecret?: boolean
}
const noteDialog = defineModal<NoteQuestion>(async () => ({ default: NoteDialog }))

async function reopen(question: NoteQuestion): Promise<void> {
  for (const modal of [...getOpenModals()]) modal.remove()
  await expect.element(note()).not.toBeInTheDocument()
  void noteDialog.open(question)
  await expect.element(note()).toBeVisible()
}

beforeEach(() => {
  sessionStorage.clear()
  owner = 'ann'
  answer = createDeferred()
  setUnsavedWorkOwner({ id: () => owner, find: async () => undefined })
  render(ConfigProvider)
})
afterEach(() => [...getOpenModals()].forEach((modal) => modal.remove()))

test('what is typed into any dialog that sends comes back to its own question and account, once', async () => {
  await reopen({ team: 'Sales' })
  await note().click()
  expect(hasUnsavedWork()).toBe(false)
  await note().fill('Typed')
  await page.getByRole('button', { name: 'Attach' }).click()
  expect(await saveUnsavedWorkOrAsk('screen')).toBe(false)
  expect(storeAndReportPageWork()).toContain('"Note to Sales"')

  await reopen({ team: 'Support' })
  await expect.element(note()).toHaveValue('From the service')
  owner = 'bob'
  await reopen({ team: 'Sales' })
  await expect.element(note()).toHaveValue('From the service')
  owner = 'ann'
  await reopen({ team: 'Sales' })
  await expect.element(note()).toHaveValue('Typed')
  // A file can't be kept in the session storage, so the dialog must not look as if a file were attached.
  await expect.element(page.getByRole('button', { name: 'Attach' })).toBeVisible()
  expect(hasUnsavedWork()).toBe(true)
  await reopen({ team: 'Sales' })
  await expect.element(note()).toHaveValue('From the service')
})

test('what was changed elsewhere meanwhile stays, and the user learns of it', async () => {
  await reopen({ team: 'Sales' })
  await note().fill('Typed')
  await place().fill('Köln')
  storeAndReportPageWork()
  expect(JSON.stringify(sessionStorage)).not.toContain('From the service')

  await reopen({ team: 'Sales', stored: { note: 'Newer' } })
  await expect.element(place()).toHaveValue('Köln')
  await expect.element(note()).toHaveValue('Newer')
  await expect.element(page.getByText('"Note to Sales" was changed elsewhere')).toBeVisible()
})

test('what is typed into a field that the record lacked comes back too', async () => {
  await reopen({ team: 'Sales', isBare: true })
  await place().fill('Typed')
  storeAndReportPageWork()
  await reopen({ team: 'Sales', isBare: true })
  await expect.element(place()).toHaveValue('Typed')
})

test('what a dialog proposes for something new gives way to what was typed over an earlier proposal', async () => {
  await reopen({ team: 'Sales', isNew: true, stored: { note: 'Note 1' } })
  await note().fill('Typed')
  storeAndReportPageWork()
  await reopen({ team: 'Sales', isNew: true, stored: { note: 'Note 2' } })
  await expect.element(note()).toHaveValue('Typed')
})

test('one answer is enough for all that a quit would lose', async () => {
  await reopen({ team: 'Sales' })
  await note().fill('Typed')
  void noteDialog.open({ team: 'Support' })
  await note().last().fill('Typed')
  const isFree = saveUnsavedWorkOrAsk('client')
  await page.getByRole('dialog').filter({ hasText: 'will be lost' }).getByText('Confirm').click()
  expect(await isFree).toBe(true)
})

test('another page in this window keeps it too, unless the user stays; what was sent is not unsaved', async () => {
  const stop = registerUnsavedWork({ isDirty: () => true, saveOrAsk: () => false })
  await reopen({ team: 'Sales' })
  await note().fill('Typed')
  expect([await saveUnsavedWorkOrAsk('page'), sessionStorage.length]).toEqual([false, 0])
  stop()
  expect(await saveUnsavedWorkOrAsk('page')).toBe(true)
  await reopen({ team: 'Sales' })
  await expect.element(note()).toHaveValue('Typed')

  await page.getByRole('button', { name: 'OK' }).click()
  // While the note is being sent, another screen may open, but the note still counts as unsaved.
  expect([await saveUnsavedWorkOrAsk('screen'), hasUnsavedWork()]).toEqual([true, true])
  answer.resolve(true)
  await expect.poll(hasUnsavedWork).toBe(false)
  expect(storeAndReportPageWork()).toBe('')
})

test('nothing beside a password is written down, and the user is told', async () => {
  await reopen({ team: 'Sales', hasSecret: true })
  await note().fill('My password is rose')
  expect(storeAndReportPageWork()).toContain('may be missing')
  expect(JSON.stringify(sessionStorage)).not.toContain('rose')
})
