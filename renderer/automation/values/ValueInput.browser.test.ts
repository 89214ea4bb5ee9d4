import type {} from '@vitest/browser-playwright'
import type { ValueItem } from '@/api/console/atoms'
import { eventBus_default } from '@/foundation/page/event-bus'
import { message } from '@/ui'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { cdp, page, userEvent } from 'vitest/browser'
import { defineComponent, h, nextTick, shallowRef } from 'vue'
import { createTextItem as text } from './value-items'
import ValueInput from './ValueInput.vue'
import { provideAvailableVariables } from './available-variables'
import VarValueEditor from './VarValueEditor.vue'

const tag = (value: string): ValueItem => ({ type: 'var', value })
const names = {
  key: 'list',
  desc: 'List',
  channel: '',
  funcList: [{ key: 'at', funcDesc: 'Item @{n:int}', resDesc: 'Any', useSrc: '@{self:self}[@(n:int)]' }],
}

function mount(start: unknown, props: Partial<InstanceType<typeof ValueInput>['$props']> = {}) {
  const value = shallowRef(start)
  const reports = vi.fn((pieces: ValueItem[]) => (value.value = pieces))
  const screen = render(
    defineComponent(() => {
      provideAvailableVariables({
        types: () => ({ List: names }),
        processVariables: () => [
          {
            id: '1',
            atomId: '1',
            rowNum: 1,
            anotherName: 'Read',
            types: 'List',
            value: [tag('names')],
            dialogResult: '',
          },
        ],
      })
      return () =>
        h(ValueInput, {
          kind: 'INPUT_VARIABLE_PYTHON',
          label: 'Value',
          ...props,
          modelValue: value.value,
          'onUpdate:modelValue': reports,
        })
    }),
  )
  const box = screen.getByRole('textbox', { name: 'Value' })
  async function type(keys: string): Promise<void> {
    box.element().focus()
    await userEvent.keyboard(`{Control>}{End}{/Control}${keys}`)
    box.element().blur()
  }
  return { value, reports, box, type, screen }
}

const openChooser = () => page.getByRole('button', { name: 'Select variable' }).click()
const chooseNames = () => page.getByRole('button', { name: 'names (List)' }).click()

beforeAll(() => page.viewport(1000, 600))
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test.each<[string, unknown, string, ValueItem[]]>([
  [
    'markup in a plain value',
    '<img src=x onerror="alert(1)">',
    '!',
    [text('<img src=x onerror="alert(1)">!')],
  ],
  ['markup in a tag', [tag('"><img src=x>')], '&lt;', [tag('"><img src=x>'), text('&lt;')]],
  [
    'the id of an element',
    [{ type: 'element', value: 'OK', data: '7/a' }],
    '!',
    [{ type: 'element', value: 'OK', data: '7/a' }, text('!')],
  ],
  ['a zero', 0, '1', [text('01')]],
  ['lines', '', 'a{Enter}{Enter}b', [text('a\n\nb')]],
  ['a line left empty', 'a', '{Enter}', [text('a\n')]],
  ['a stored empty line', 'a\n', 'b', [text('a\nb')]],
  ['an emptied line', 'a\nb', '{Backspace}', [text('a\n')]],
  ['a line behind a tag', [tag('x')], '{Enter}b', [tag('x'), text('\nb')]],
  ['an emptied line behind a tag', [tag('x'), text('\nb')], '{Backspace}c', [tag('x'), text('\nc')]],
  ['a joined line behind a tag', [tag('x'), text('\n')], '{Backspace}c', [tag('x'), text('c')]],
  ['a line before a tag', [text('a'), tag('x')], '{ArrowLeft}{Enter}b', [text('a\nb'), tag('x')]],
  ['the line feed before a deleted tag', [text('a\n'), tag('x')], '{Backspace}', [text('a\n')]],
  ['a line whose tag is deleted', [text('a\n'), tag('x')], '{Backspace}b', [text('a\nb')]],
  [
    'a letter deleted between tags',
    [tag('x'), text('-'), tag('y')],
    '{ArrowLeft}{Backspace}',
    [tag('x'), tag('y')],
  ],
  ['blanks', '', ' a  b ', [text(' a  b ')]],
  ['text between tags', [tag('x'), tag('y')], '{ArrowLeft}-', [tag('x'), text('-'), tag('y')]],
  ['a deleted tag', [text('a'), tag('x')], '{Backspace}', [text('a')]],
  ['nothing', [tag('x'), text('a')], '{Control>}a{/Control}{Delete}', [text('')]],
  ['an emptied expression', [{ type: 'python', value: '1' }], '{Backspace}', [{ type: 'python', value: '' }]],
])('keeps %s', async (_, start, keys, expected) => {
  const { value, box, type } = mount(start)
  expect(box.element().querySelector(':not(.ui-at, br)')).toBeNull()
  await type(keys)
  expect(value.value).toEqual(expected)
})

test('reports once for a run of keys, and at once when the robot is saved or the field goes away', async () => {
  const { reports, box, screen } = mount('')
  await box.click()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await userEvent.keyboard('ab')
  vi.advanceTimersByTime(500)
  await userEvent.keyboard('c')
  eventBus_default.$emit('store-typed-text')
  await userEvent.keyboard('d')
  await screen.unmount()
  expect(reports.mock.calls).toEqual([[[text('ab')]], [[text('abc')]], [[text('abcd')]]])
})

test('leaves a composition alone, however long it takes', async () => {
  const { value, reports, box } = mount([tag('x')])
  await box.click()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await cdp().send('Input.imeSetComposition', { text: 'fa piao', selectionStart: 7, selectionEnd: 7 })
  vi.advanceTimersByTime(5000)
  value.value = [text('from outside')]
  await nextTick()
  expect(reports).not.toHaveBeenCalled()
  await cdp().send('Input.insertText', { text: '发票' })
  vi.advanceTimersByTime(500)
  expect(value.value).toEqual([tag('x'), text('发票')])
})

test('what an input method still shows is handed over when the page has to go', async () => {
  const { value, box } = mount([tag('x')])
  await box.click()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await composing('fa piao')
  vi.advanceTimersByTime(5000)
  eventBus_default.$emit('store-typed-text')
  expect(value.value).toEqual([tag('x'), text('fa piao')])
  await cdp().send('Input.insertText', { text: '发票' })
  vi.advanceTimersByTime(500)
  expect(value.value).toEqual([tag('x'), text('发票')])
})

test.each<[string, ValueItem[], string, ValueItem[]]>([
  ['behind a tag', [text('合计：'), tag('金额')], '{End}', [text('合计：'), tag('金额'), text('元')]],
  [
    'between tags',
    [text('a'), tag('x'), tag('y')],
    '{ArrowLeft}',
    [text('a'), tag('x'), text('元'), tag('y')],
  ],
  ['before the first tag', [tag('x'), text('a')], '{Home}', [text('元'), tag('x'), text('a')]],
])('takes nothing but the outcome of an input method %s', async (_, start, keys, expected) => {
  const { value, box } = mount(start)
  box.element().focus()
  await userEvent.keyboard(`{Control>}{End}{/Control}${keys}`)
  for (const letters of ['y', 'yu', 'yuan']) {
    const caret = { selectionStart: letters.length, selectionEnd: letters.length }
    await cdp().send('Input.imeSetComposition', { text: letters, ...caret })
  }
  await cdp().send('Input.insertText', { text: '元' })
  box.element().blur()
  expect(value.value).toEqual(expected)
})

const composing = (text: string) =>
  cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })

test.each<[string, () => Promise<unknown>, string]>([
  ['deleted', () => userEvent.keyboard('{Backspace}'), ''],
  ['deleted from before', () => userEvent.keyboard('{ArrowLeft}{Delete}'), ''],
  ['typed over', () => userEvent.keyboard('{Shift>}{ArrowLeft}{/Shift}no'), 'no'],
  [
    'written over by an input method',
    async () => {
      await userEvent.keyboard('{Shift>}{ArrowLeft}{/Shift}')
      for (const letters of ['y', 'yu', 'yuan']) await composing(letters)
      await cdp().send('Input.insertText', { text: '元' })
    },
    '元',
  ],
])('the line break before a chosen variable stays when that is %s', async (_, edit, left) => {
  const { value, box } = mount('')
  await box.click()
  await userEvent.keyboard('ab{Enter}')
  await openChooser()
  await chooseNames()
  await edit()
  box.element().blur()
  expect(value.value).toEqual([text(`ab\n${left}`)])
})

test('keeps a name on one line', async () => {
  const { value, box, type } = mount('a', { kind: 'INPUT', singleLine: true })
  await type('{Enter}b')
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/plain', 'c\r\nd')
  box.element().focus()
  box.element().dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }))
  expect(value.value).toEqual([text('abcd')])
})

test('pastes plain text over the selection', async () => {
  const { value, box } = mount([tag('x'), text('old!')])
  await box.click()
  await userEvent.keyboard('{ArrowLeft}{Shift>}{ArrowLeft>3/}{/Shift}')
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/plain', 'a<b>\r\nc')
  clipboardData.setData('text/html', '<img src=x>')
  box.element().dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }))
  expect(value.value).toEqual([tag('x'), text('a<b>\nc!')])
})

test('Ctrl+Z brings back what was typed, pasted over or chosen; not what the host has changed', async () => {
  const { value, box, type } = mount([text('a'), tag('x')])
  await type('b')
  const press = (keys: string) => userEvent.keyboard(`{Control>}${keys}{/Control}`)
  await box.click()
  await press('a')
  await press('x')
  await openChooser()
  await chooseNames()
  await userEvent.keyboard('c')
  const after = async (keys: string) => (await press(keys), value.value)
  expect(await after('z')).toEqual([tag('names')])
  expect(await after('z')).toEqual([text('')])
  expect(await after('z')).toEqual([text('a'), tag('x'), text('b')])
  expect(await after('z')).toEqual([text('a'), tag('x')])
  expect(await after('{Shift>}z{/Shift}')).toEqual([text('a'), tag('x'), text('b')])
  expect(await after('y')).toEqual([text('')])

  value.value = [text('other')]
  await nextTick()
  expect(await after('z')).toEqual([text('other')])
})

test.each(['copy', 'cut'])('leaves the clipboard alone on a %s while nothing is selected', async (type) => {
  const { box } = mount([tag('x'), text('abc')])
  await box.click()
  await userEvent.keyboard('{ArrowLeft}')
  const event = new ClipboardEvent(type, { clipboardData: new DataTransfer(), cancelable: true })
  box.element().dispatchEvent(event)
  expect(event.defaultPrevented).toBe(false)
})

test('keeps a tag that is cut and pasted; an expression gets its name', async () => {
  const { value, box } = mount([text('a'), tag('x'), text('b')])
  await box.click()
  await userEvent.keyboard('{Shift>}{ArrowLeft>2/}{/Shift}')
  await userEvent.cut()
  expect(value.value).toEqual([text('a')])
  await userEvent.keyboard('{Home}')
  await userEvent.paste()
  expect(value.value).toEqual([tag('x'), text('ba')])

  value.value = [{ type: 'python', value: '1+' }]
  await box.click()
  await userEvent.paste()
  await userEvent.keyboard('!')
  box.element().blur()
  expect(value.value).toEqual([{ type: 'python', value: '1+xb!' }])
})

test('puts a chosen variable where the caret was, and goes on behind it', async () => {
  const refusal = vi.spyOn(message, 'error').mockImplementation(vi.fn())
  const { value, box } = mount('ab')
  await box.click()
  await userEvent.keyboard('{ArrowLeft}')
  await openChooser()
  await chooseNames()
  await userEvent.keyboard('-')
  await page.getByRole('button', { name: 'Functions of names' }).click()
  const place = page.getByRole('spinbutton')
  await place.fill('5')
  await userEvent.keyboard('{Enter}')
  await place.fill('1.5')
  await page.getByText('Item').click({ position: { x: 4, y: 4 } })
  expect(value.value).toEqual([text('a'), tag('names'), text('-'), tag('names[4]'), text('b')])
  expect(refusal).toHaveBeenCalledWith('Enter a whole number above 0')
})

test('a double click chooses a variable once', async () => {
  const { value } = mount('')
  await openChooser()
  await page.getByRole('button', { name: 'names (List)' }).dblClick()
  expect(value.value).toEqual([tag('names')])
})

test.each([
  ['an output', [tag('old')], { kind: 'RESULT' }, [tag('names')]],
  ['a workbook', [tag('old')], { holdsOne: true }, [tag('names')]],
  ['an expression', [{ type: 'python', value: '2 * ' }], {}, [{ type: 'python', value: '2 * names' }]],
])('chooses a variable for %s', async (_, start, props, expected) => {
  const { value } = mount(start, props)
  await openChooser()
  await chooseNames()
  expect(value.value).toEqual(expected)
})

test('turns what was just typed, and the tags, into one expression and back into text', async () => {
  const { value, box } = mount([tag('x')])
  await box.click()
  await userEvent.keyboard('+1')
  await page.getByRole('button', { pressed: false }).first().click()
  expect(value.value).toEqual([{ type: 'python', value: 'x+1' }])
  await page.getByRole('button', { pressed: true }).click()
  expect(value.value).toEqual([text('x+1')])
  await expect.element(box).toHaveTextContent('x+1')
})

test("makes an expression of a variable's value when its type changes", async () => {
  const onChanged = vi.fn()
  const screen = render(VarValueEditor, {
    props: { varValue: JSON.stringify([text('a'), text('b')]), varType: 'Str', onChanged },
  })
  await screen.rerender({ varType: 'Int' })
  expect(onChanged.mock.calls).toEqual([['[{"type":"python","value":"a,b"}]']])
})
