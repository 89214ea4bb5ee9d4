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
  vi.spyOn(message, 'warning').mockClear().mockImplementation(vi.fn())
})

const stored = '2097-01-01 08:00:00'
const typed = '2098-01-01 08:00:00'

test.each<[name: string, text: string, expected: string, more?: { key?: string; problem?: string }]>([
  ['a typed moment', typed, typed],
  ['one in another usual form', '2098/1/1 8:00', typed],
  ['nothing for half of one', '2098-01-0', '', { problem: 'Enter it like' }],
  ['nothing for one that is barred', '2099/1/1', '', { problem: '"2099/1/1" can\'t be chosen' }],
  ['nothing once it is deleted', '', ''],
  ['the former moment after Escape', typed, stored, { key: '{Escape}' }],
  ['what Enter has taken', '2098/1/1 8:00', typed, { key: '{Enter}' }],
])(
  'a Confirm without the OK of the calendar saves %s',
  async (_, text, expected, { key = '', problem = '' } = {}) => {
    const value = ref(stored)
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
    expect(saved).toEqual([expected])
    const warnings = vi.mocked(message.warning).mock.calls.map(([warning]) => warning)
    expect(warnings).toEqual(text && !expected ? [expect.stringContaining(problem)] : [])
    await expect.element(field).toHaveValue(expected)
  },
)

test('a moment that is still being typed counts when the page has to go', async () => {
  const value = ref(stored)
  render(() =>
    h(DatePicker, { value: value.value, 'onUpdate:value': (chosen = '') => (value.value = chosen) }),
  )
  await page.getByRole('textbox').click()
  await page.getByRole('textbox').fill('2098-01-01')
  expect(value.value).toBe(stored)
  storeAndReportPageWork()
  expect(value.value).toBe('2098-01-01')
})

test.each<[string, Component, string, unknown]>([
  ['date is', DatePicker, '2098-01-01', '2098-01-01'],
  ['period is', RangePicker, '2097-01-01{Tab}2098-01-01', ['2097-01-01', '2098-01-01']],
])('a %s typed as such while the pointer rests on the calendar', async (_, picker, keys, expected) => {
  const value = ref<unknown>()
  render(() => [
    h('p', 'Elsewhere'),
    h(picker, { value: value.value, 'onUpdate:value': (chosen: unknown) => (value.value = chosen) }),
  ])
  await page.getByRole('textbox').first().click()
  const day = page.getByTitle(dayjs().format('YYYY-MM-15'))
  await expect.element(day).toBeInTheDocument()
  day.element().dispatchEvent(new MouseEvent('mouseenter'))
  // Ant Design Vue would show the hovered day in the field after two frames, so wait for three.
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
  await userEvent.keyboard(keys)
  await page.getByText('Elsewhere').click()
  await expect.poll(() => value.value).toEqual(expected)
})

test('Tab leaves a field with a time for the next one, and what was typed stays', async () => {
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
  await expect.poll(() => value.value).toBe(typed)
  await expect.element(field).toHaveValue(typed)
})

const former = '2096-01-01'
test.each(
  [
    ['replaced', '2098/1/1', '2098-01-01'],
    ['replaced by one that is barred', '2099/1/1', ''],
    ['replaced by half of one', '2098-01-0', ''],
    ['deleted', '{Delete}', ''],
    ['deleted from an empty field', '{Delete}', '', ''],
  ].flatMap(([name, keys, expected, stored = former]) =>
    ['{Tab}', '{Enter}'].map((key) => [name, key, keys, expected, stored]),
  ),
)('a typed day that was %s does not come back with %s', async (_, key, keys, expected, stored) => {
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
  await userEvent.keyboard(`{Control>}a{/Control}2097-01-01{Control>}a{/Control}${keys}${key}`)
  await expect.poll(() => value.value).toBe(expected)
  await expect.element(field).toHaveValue(expected)
})

test.each(['{Tab}', '{Enter}'])(
  'a day of a period shows as the calendar writes it once %s leads on, and counts then',
  async (key) => {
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
    await expect.element(start).toHaveValue('2097/2/5')
    await userEvent.keyboard(key)
    await expect.element(end).toHaveFocus()
    await expect.element(start).toHaveValue('2097-02-05')
    await userEvent.keyboard('{Control>}a{/Control}2097/3/5{Enter}')
    await expect.poll(() => value.value).toEqual(['2097-02-05', '2097-03-05'])
  },
)

test.each(['{Tab}', '{Enter}'])(
  'both texts of a period with times stay when each ends with %s',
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
    await expect.element(page.getByRole('textbox').last()).toHaveFocus()
    await userEvent.keyboard(`2098-1-1 8:00${key}`)
    await expect.poll(() => value.value).toEqual([stored, typed])
    expect(message.warning).not.toHaveBeenCalled()
  },
)

test.each<{ former: [string, string] | null }>([{ former: null }, { former: ['2096-01-01', '2096-02-01'] }])(
  'both days of a period typed outside any form stay after a click elsewhere, over $former',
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
    await userEvent.keyboard('{Control>}a{/Control}2097/1/1{Tab}2098-1-1')
    await page.getByText('Elsewhere').click()
    await expect.poll(() => value.value).toEqual(['2097-01-01', '2098-01-01'])
    expect(message.warning).not.toHaveBeenCalled()
  },
)

test('a period wants both of its days', async () => {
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
    cell.element().dispatchEvent(new MouseEvent('click', { bubbles: true }))
    await nextTick()
  }
  const days = ['10', '20'].map((day) => dayjs().format(`YYYY-MM-${day}`))
  await page.getByRole('textbox').first().click()
  await choose(days[0]!)
  await page.getByText('Elsewhere').click()
  await expect.poll(() => message.warning).toHaveBeenCalledWith(expect.stringContaining(`"${days[0]}"`))
  await page.getByRole('textbox').first().click()
  for (const day of days) await choose(day)
  await expect.poll(() => value.value).toEqual(days)
  expect(message.warning).toHaveBeenCalledOnce()
})

test.each([
  ['whose days are both deleted is none', '{Delete}', '{Delete}', []],
  [
    'that ends before it begins can not be chosen',
    '2098-1-1',
    '2097-1-1',
    ['"2098-01-01 ~ 2097-1-1" can\'t be chosen here.'],
  ],
])('a period %s', async (_, start, end, warnings) => {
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
  expect(vi.mocked(message.warning).mock.calls.flat()).toEqual(warnings)
})
