/*
 * Drives the date and date range fields in a real browser and checks that typed text reaches the
 * bound value however the user leaves the field: by a click elsewhere, Tab, Enter or an expiring
 * session. Each test renders a picker bound to a ref, types or clicks, then compares the ref, the
 * shown text or the warnings. The pickers are controlled, so each `onUpdate:value` handler has to
 * write the ref back. All tests share one spy on `message.warning`, which is reset before each of
 * them.
 */
import '@/foundation/page/key-guard'
import { message } from '@/foundation/page/feedback'
import { storeAndReportPageWork } from '@/foundation/page/unsaved-work'
import dayjs from 'dayjs'
import { beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, nextTick, ref, type Component } from 'vue'
import { enableTabNavigation } from '../ant-design-fixes/tab-navigation'
import DatePicker from './DatePicker.vue'
import RangePicker from './RangePicker.vue'

enableTabNavigation()
beforeEach(() => {
  // The spy outlives a test, so its calls are cleared to keep the counts of warnings per test
  // right. The empty implementation keeps real messages off the page.
  vi.spyOn(message, 'warning').mockClear().mockImplementation(vi.fn())
})

const stored = '2097-01-01 08:00:00'
const typed = '2098-01-01 08:00:00'

// `key` is pressed after the text is typed, and `problem` is a part of the expected warning.
// `expected` stands both for the saved value and for the text that the field shows at the end.
test.each<[name: string, text: string, expected: string, more?: { key?: string; problem?: string }]>([
  ['a valid date', typed, typed],
  ['a date in another common format', '2098/1/1 8:00', typed],
  ['an incomplete date', '2098-01-0', '', { problem: 'Enter it like' }],
  ['a disabled date', '2099/1/1', '', { problem: '"2099/1/1" can\'t be chosen' }],
  ['no text', '', ''],
  ['a date followed by Escape', typed, stored, { key: '{Escape}' }],
  ['a date followed by Enter', '2098/1/1 8:00', typed, { key: '{Enter}' }],
])(
  'if the user types %s ("%s") and clicks a button outside the calendar, the date field contains "%s"',
  async (_, text, expected, { key = '', problem = '' } = {}) => {
    const value = ref(stored)
    // Records the value at the very moment of the click on Confirm. A date that arrived only after
    // the click handler would leave the old value here, as if a form had saved too early.
    const saved: string[] = []
    render(
      defineComponent(() => () => [
        h('button', { onClick: () => saved.push(value.value) }, 'Confirm'),
        h(DatePicker, {
          value: value.value,
          showTime: true,
          disabledDate: (day) => day.year() === 2099,
          'onUpdate:value': (chosen = '') => (value.value = chosen),
        }),
      ]),
    )
    const field = page.getByRole('textbox')
    await field.click()
    await field.fill(text)
    if (key) await userEvent.keyboard(key)
    await page.getByRole('button', { name: 'Confirm' }).click()
    // This isn't polled on purpose: the value has to be right during the click, not some time
    // later.
    expect(saved).toEqual([expected])
    const warnings = vi.mocked(message.warning).mock.calls.map(([warning]) => warning)
    // A warning is due only if something was typed and the field ends up empty. "2099/1/1" gives
    // one warning, while an empty text and the date given up with Escape give none.
    expect(warnings).toEqual(text && !expected ? [expect.stringContaining(problem)] : [])
    await expect.element(field).toHaveValue(expected)
  },
)

test('if the session expires while the user types a date, the date field emits the typed date', async () => {
  const value = ref(stored)
  render(() =>
    h(DatePicker, { value: value.value, 'onUpdate:value': (chosen = '') => (value.value = chosen) }),
  )
  await page.getByRole('textbox').click()
  await page.getByRole('textbox').fill('2098-01-01')
  // Typing alone emits nothing, so the new value below can only come from the call that follows.
  expect(value.value).toBe(stored)
  // The next line checks the value without waiting, so the field has to emit the date
  // synchronously during this call.
  storeAndReportPageWork()
  expect(value.value).toBe('2098-01-01')
})

test.each<[string, Component, string, unknown]>([
  ['date', DatePicker, '2098-01-01', '2098-01-01'],
  ['date range', RangePicker, '2097-01-01{Tab}2098-01-01', ['2097-01-01', '2098-01-01']],
])(
  "if the mouse pointer rests on a day of the calendar, this day doesn't replace a typed %s",
  async (_, picker, keys, expected) => {
    const value = ref<unknown>()
    render(() => [
      h('p', 'Elsewhere'),
      h(picker, { value: value.value, 'onUpdate:value': (chosen: unknown) => (value.value = chosen) }),
    ])
    await page.getByRole('textbox').first().click()
    // The 15th exists in every month, and without a value the calendar opens at the current month.
    const day = page.getByTitle(dayjs().format('YYYY-MM-15'))
    await expect.element(day).toBeInTheDocument()
    // `mouseenter` doesn't bubble, so it is dispatched at the cell itself.
    day.element().dispatchEvent(new MouseEvent('mouseenter'))
    // Ant Design Vue would show the hovered day in the field after two frames, so wait for three.
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
    // These keys go to whatever has the focus, after the hover. If the hovered day were in the
    // field, the typed text would mix with it.
    await userEvent.keyboard(keys)
    await page.getByText('Elsewhere').click()
    await expect.poll(() => value.value).toEqual(expected)
  },
)

test('Tab moves the focus from a date field to the next field and keeps the typed date and time', async () => {
  const value = ref(stored)
  render(
    defineComponent(
      () => () =>
        h('form', [
          h(DatePicker, {
            value: value.value,
            showTime: true,
            'onUpdate:value': (chosen = '') => (value.value = chosen),
          }),
          h('input', { 'aria-label': 'Next' }),
        ]),
    ),
  )
  const field = page.getByRole('textbox').first()
  await field.click()
  await field.fill('2098/1/1 8:00')
  await userEvent.keyboard('{Tab}')
  await expect.element(page.getByRole('textbox', { name: 'Next' })).toHaveFocus()
  // The text "2098/1/1 8:00" has to arrive in the value's own format, with the seconds filled in.
  await expect.poll(() => value.value).toBe(typed)
  await expect.element(field).toHaveValue(typed)
})

const former = '2096-01-01'
// Five cases times two keys make ten tests. A case without a fourth entry starts from `former`,
// and the entries are reordered so that the first three fill the placeholders of the title.
test.each(
  [
    ['replaced by a valid date', '2098/1/1', '2098-01-01'],
    ['replaced by a disabled date', '2099/1/1', ''],
    ['replaced by an incomplete date', '2098-01-0', ''],
    ['deleted', '{Delete}', ''],
    ['deleted from a field that was empty before', '{Delete}', '', ''],
  ].flatMap(([name, keys, expected, stored = former]) =>
    ['{Tab}', '{Enter}'].map((key) => [name, key, expected, keys, stored]),
  ),
)(
  'if a typed date is %s and the user presses %s, the date field contains "%s"',
  async (_, key, expected, keys, stored) => {
    const value = ref(stored)
    render(
      defineComponent(() => () => [
        h('form', [
          h(DatePicker, {
            value: value.value,
            disabledDate: (day) => day.year() === 2099,
            'onUpdate:value': (chosen = '') => (value.value = chosen),
          }),
          h('input'),
        ]),
      ]),
    )
    const field = page.getByRole('textbox').first()
    await field.click()
    // A valid date is typed first and then replaced, all within one visit to the field. It must
    // not survive: after "2099/1/1" the value has to be empty, neither 2097-01-01 nor the former
    // date.
    await userEvent.keyboard(`{Control>}a{/Control}2097-01-01{Control>}a{/Control}${keys}${key}`)
    await expect.poll(() => value.value).toBe(expected)
    await expect.element(field).toHaveValue(expected)
  },
)

test.each(['{Tab}', '{Enter}'])(
  'if the user types a start date and presses %s, the date is shown in the format YYYY-MM-DD',
  async (key) => {
    // The new start, 2097-02-05, is later than the old end, 2096-02-01. The field has to keep that
    // start until a new end is typed.
    const value = ref<[string, string] | null>([former, '2096-02-01'])
    render(
      defineComponent(
        () => () =>
          h(RangePicker, {
            value: value.value,
            'onUpdate:value': (chosen: [string, string] | null = null) => (value.value = chosen),
          }),
      ),
    )
    const [start, end] = [page.getByRole('textbox').first(), page.getByRole('textbox').last()]
    await start.click()
    await userEvent.keyboard('{Control>}a{/Control}2097/2/5')
    // While the user is still typing, the text stays as it was typed; only the key below respells
    // it.
    await expect.element(start).toHaveValue('2097/2/5')
    await userEvent.keyboard(key)
    await expect.element(end).toHaveFocus()
    await expect.element(start).toHaveValue('2097-02-05')
    await userEvent.keyboard('{Control>}a{/Control}2097/3/5{Enter}')
    await expect.poll(() => value.value).toEqual(['2097-02-05', '2097-03-05'])
  },
)

test.each(['{Tab}', '{Enter}'])(
  'if the user presses the key %s after typing each time of a date range, the range contains both times',
  async (key) => {
    const value = ref<[string, string] | null>(null)
    render(
      defineComponent(
        () => () =>
          h('form', [
            h(RangePicker, {
              value: value.value,
              showTime: true,
              'onUpdate:value': (chosen: [string, string] | null = null) => (value.value = chosen),
            }),
            h('button', { type: 'button' }, 'Next'),
          ]),
      ),
    )
    await page.getByRole('textbox').first().click()
    await userEvent.keyboard(`2097/1/1 8:00${key}`)
    // The first key has to lead on to the end field, or the second time would be typed into the
    // start field.
    await expect.element(page.getByRole('textbox').last()).toHaveFocus()
    await userEvent.keyboard(`2098-1-1 8:00${key}`)
    await expect.poll(() => value.value).toEqual([stored, typed])
    expect(message.warning).not.toHaveBeenCalled()
  },
)

test.each<{ former: [string, string] | null }>([{ former: null }, { former: ['2096-01-01', '2096-02-01'] }])(
  'if the user types a date range and clicks outside the field, the typed range replaces $former',
  async ({ former }) => {
    const value = ref(former)
    render(
      defineComponent(() => () => [
        h('p', 'Elsewhere'),
        h(RangePicker, {
          value: value.value,
          'onUpdate:value': (chosen: [string, string] | null = null) => (value.value = chosen),
        }),
      ]),
    )
    await page.getByRole('textbox').first().click()
    // No select-all follows the Tab, so with a former range this also checks that the typed end
    // replaces the old one instead of being added to it.
    await userEvent.keyboard('{Control>}a{/Control}2097/1/1{Tab}2098-1-1')
    await page.getByText('Elsewhere').click()
    await expect.poll(() => value.value).toEqual(['2097-01-01', '2098-01-01'])
    expect(message.warning).not.toHaveBeenCalled()
  },
)

test('if the user selects only the start of a date range, a warning is shown', async () => {
  const value = ref<[string, string] | null>(null)
  render(
    defineComponent(() => () => [
      h('p', 'Elsewhere'),
      h(RangePicker, {
        value: value.value,
        'onUpdate:value': (chosen: [string, string] | null = null) => (value.value = chosen),
      }),
    ]),
  )
  async function choose(day: string): Promise<void> {
    const cell = page.getByTitle(day).first()
    await expect.element(cell).toBeInTheDocument()
    // The click has to bubble to reach handlers on the elements around the cell.
    cell.element().dispatchEvent(new MouseEvent('click', { bubbles: true }))
    await nextTick()
  }
  // Both days lie in the current month and in ascending order, so they form a valid range.
  const days = ['10', '20'].map((day) => dayjs().format(`YYYY-MM-${day}`))
  await page.getByRole('textbox').first().click()
  await choose(days[0]!)
  await page.getByText('Elsewhere').click()
  // The quotes around the day make sure that the warning names the start alone, without a second
  // date.
  await expect.poll(() => message.warning).toHaveBeenCalledWith(expect.stringContaining(`"${days[0]}"`))
  await page.getByRole('textbox').first().click()
  for (const day of days) await choose(day)
  await expect.poll(() => value.value).toEqual(days)
  // The one call comes from the incomplete range; choosing both days afterwards must not add
  // another.
  expect(message.warning).toHaveBeenCalledOnce()
})

// In the expected warning the start is respelled as 2098-01-01, because Tab left it, while the end
// stays "2097-1-1", because a click left it. Two emptied fields are a valid choice and give no
// warning.
test.each([
  ['two empty fields', '{Delete}', '{Delete}', []],
  [
    'an end date before the start date',
    '2098-1-1',
    '2097-1-1',
    ['"2098-01-01 ~ 2097-1-1" can\'t be chosen here.'],
  ],
])(
  'if the user replaces a date range with %s, the value of the date range becomes null',
  async (_, start, end, warnings) => {
    const value = ref<[string, string] | null>(['2096-01-01', '2096-02-01'])
    render(
      defineComponent(() => () => [
        h('p', 'Elsewhere'),
        h(RangePicker, {
          value: value.value,
          'onUpdate:value': (chosen: [string, string] | null = null) => (value.value = chosen),
        }),
      ]),
    )
    await page.getByRole('textbox').first().click()
    await userEvent.keyboard(`{Control>}a{/Control}${start}{Tab}{Control>}a{/Control}${end}`)
    await page.getByText('Elsewhere').click()
    await expect.poll(() => value.value).toBeNull()
    // Flattening the calls compares all their arguments, so a warning has to be called with its
    // text and nothing else.
    expect(vi.mocked(message.warning).mock.calls.flat()).toEqual(warnings)
  },
)
