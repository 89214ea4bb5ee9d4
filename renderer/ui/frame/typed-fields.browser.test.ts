/*
 * Checks in a browser how values typed into a dialog survive an expired session, a change of page
 * and a request in progress. The test dialog contains no code for this, so what is checked comes
 * from the dialog and form components around its fields. Each test opens the dialog, types,
 * triggers storing or asking, and mostly opens the dialog again to see which text it shows. The
 * variables `owner` and `response` stand for the signed-in user and the service; the tests change
 * them while a dialog is open, and `beforeEach` resets them together with the session storage.
 */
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
/**
 * Stays pending until a test resolves it, so a dialog whose OK button was clicked remains in the
 * sending state.
 */
let response = createDeferred<boolean>()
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
    // Leaves the key out entirely, instead of setting it to undefined, so that typing adds a new
    // key to the model.
    const place = props.isBare ? {} : { place: 'Bonn' }
    const texts: NoteDialogProps['stored'] = { note: 'From the service', ...place, ...props.stored }
    const fields = reactive({ ...texts, file: null as File | null, secret: '', team })
    // The object form marks a record that doesn't exist yet. Its default texts are then not
    // compared when kept text is restored.
    const record = props.isNew ? { new: props.team } : props.team
    const input = (name: 'note' | 'place', label: string) =>
      h(Input, {
        value: fields[name],
        'aria-label': label,
        'onUpdate:value': (text: string) => (fields[name] = text),
      })
    // A file can't be written as JSON, so this gives the dialog a changed value that can't be
    // kept.
    const attach = () => (fields.file = new File(['text'], 'a.txt'))
    return () =>
      h(SendingDialog, { title: `Note to ${props.team}`, record, send: () => response.promise }, () =>
        h(Form, { model: fields }, () => [
          h(FormItem, { name: 'note' }, () => input('note', 'Note')),
          h(FormItem, { name: 'place' }, () => input('place', 'Place')),
          h('button', { type: 'button', onClick: attach }, fields.file?.name ?? 'Attach'),
          props.hasSecret && h(InputPassword),
        ]),
      )
  },
})
interface NoteDialogProps {
  team: string
  isNew?: boolean
  /** Whether the field `place` is missing in the stored note. */
  isBare?: boolean
  /**
   * Replaces the defaults "From the service" and "Bonn", as if the record had been changed since
   * the last opening.
   */
  stored?: { note?: string; place?: string }
  /**
   * Adds a password field that isn't bound to the model. Its mere presence has to keep the other
   * texts out of the storage.
   */
  hasSecret?: boolean
}
/**
 * The loader returns the shape of a module, as a dynamic import of a component file would.
 */
const noteDialog = defineModal<NoteDialogProps>(async () => ({ default: NoteDialog }))

/**
 * Closes the open dialogs without saving and opens a new one. It has to wait until the old text
 * field is gone, or the last check could find the old dialog. The promise of `open` isn't awaited,
 * because it settles only when the dialog is closed.
 */
async function reopen(props: NoteDialogProps): Promise<void> {
  for (const modal of [...getOpenModals()]) modal.remove()
  await expect.element(note()).not.toBeInTheDocument()
  void noteDialog.open(props)
  await expect.element(note()).toBeVisible()
}

beforeEach(() => {
  sessionStorage.clear()
  owner = 'ann'
  response = createDeferred()
  setUnsavedWorkOwner({ id: () => owner, find: async () => undefined })
  render(ConfigProvider)
})
afterEach(() => [...getOpenModals()].forEach((modal) => modal.remove()))

test('if the session expires, text typed into a dialog is restored only for the same user and record', async () => {
  await reopen({ team: 'Sales' })
  // The click makes the dialog remember its initial values. Without a difference to them, nothing
  // counts as typed.
  await note().click()
  expect(hasUnsavedWork()).toBe(false)
  await note().fill('Typed')
  await page.getByRole('button', { name: 'Attach' }).click()
  expect(await saveUnsavedWorkOrAsk('screen')).toBe(false)
  expect(storeAndReportPageWork()).toContain('"Note to Sales"')

  // The team is part of the id under which a text is kept, so this dialog finds nothing and leaves
  // the text for Sales in place.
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
  // The restored text still differs from the initial value, which was remembered before restoring,
  // so it counts as unsaved again.
  expect(hasUnsavedWork()).toBe(true)
  // Restoring took the text out of the storage, and `reopen` removes the dialog without storing it
  // again.
  await reopen({ team: 'Sales' })
  await expect.element(note()).toHaveValue('From the service')
})

test('if a field was changed elsewhere, the reopened dialog shows its new value instead of the unsaved text', async () => {
  await reopen({ team: 'Sales' })
  await note().fill('Typed')
  await place().fill('Köln')
  storeAndReportPageWork()
  // The untouched text is handed over too, for the later comparison, but must not be readable in
  // the storage.
  expect(JSON.stringify(sessionStorage)).not.toContain('From the service')

  // Each field is compared on its own: "Bonn" is unchanged, so "Köln" returns, while "Newer"
  // differs from the text that was there before typing.
  await reopen({ team: 'Sales', stored: { note: 'Newer' } })
  await expect.element(place()).toHaveValue('Köln')
  await expect.element(note()).toHaveValue('Newer')
  await expect.element(page.getByText('"Note to Sales" was changed elsewhere')).toBeVisible()
})

test('if the session expires, text in a field without a saved value is restored when the dialog opens again', async () => {
  await reopen({ team: 'Sales', isBare: true })
  // The missing initial value becomes the JSON text `{}` both now and after reopening, so the
  // comparison finds no change and restores the text.
  await place().fill('Typed')
  storeAndReportPageWork()
  await reopen({ team: 'Sales', isBare: true })
  await expect.element(place()).toHaveValue('Typed')
})

test('after the session has expired, unsaved text for a new record replaces the default text of the dialog', async () => {
  await reopen({ team: 'Sales', isNew: true, stored: { note: 'Note 1' } })
  await note().fill('Typed')
  storeAndReportPageWork()
  // A different default, as with a counted name, must not look like a change made elsewhere.
  await reopen({ team: 'Sales', isNew: true, stored: { note: 'Note 2' } })
  await expect.element(note()).toHaveValue('Typed')
})

test('if two dialogs contain unsaved text, the user has to confirm only once before quitting the client', async () => {
  await reopen({ team: 'Sales' })
  await note().fill('Typed')
  // Opened directly and not by `reopen`, so the dialog for Sales stays open with its text.
  void noteDialog.open({ team: 'Support' })
  await note().last().fill('Typed')
  // Not awaited yet, because the promise waits for the answer that the next line gives.
  const isFree = saveUnsavedWorkOrAsk('client')
  await page.getByRole('dialog').filter({ hasText: 'will be lost' }).getByText('Confirm').click()
  expect(await isFree).toBe(true)
})

test('if the user leaves the page and opens the dialog again, the dialog contains the unsaved text', async () => {
  // Other work that refuses to let the user leave. As long as it does, the dialog's text must not
  // be stored either.
  const stop = registerUnsavedWork({ isDirty: () => true, saveOrAsk: () => false })
  await reopen({ team: 'Sales' })
  await note().fill('Typed')
  // The elements are evaluated in order, so the length of the storage is read after the attempt to
  // leave has finished.
  expect([await saveUnsavedWorkOrAsk('page'), sessionStorage.length]).toEqual([false, 0])
  stop()
  expect(await saveUnsavedWorkOrAsk('page')).toBe(true)
  await reopen({ team: 'Sales' })
  await expect.element(note()).toHaveValue('Typed')

  await page.getByRole('button', { name: 'OK' }).click()
  // While the note is being sent, another screen may open, but the note still counts as unsaved.
  expect([await saveUnsavedWorkOrAsk('screen'), hasUnsavedWork()]).toEqual([true, true])
  // The dialog closes some time after the successful response, and a closing dialog no longer
  // reports typed values, hence the polling.
  response.resolve(true)
  await expect.poll(hasUnsavedWork).toBe(false)
  expect(storeAndReportPageWork()).toBe('')
})

test('if a dialog has a password field, no text from this dialog is written to the session storage', async () => {
  await reopen({ team: 'Sales', hasSecret: true })
  // The secret is typed into the ordinary field, which shows that the whole dialog is kept out of
  // the storage and not just the password field.
  await note().fill('My password is rose')
  expect(storeAndReportPageWork()).toContain('may be missing')
  expect(JSON.stringify(sessionStorage)).not.toContain('rose')
})
