/*
 * Runs the ValueInput text field in a real browser and checks which items (text, variables,
 * elements or a Python expression) it reports after keyboard, clipboard, input method and mouse
 * actions. The mount function plays the parent component: it keeps the value in a ref, passes it
 * in as modelValue and stores each report there, so the field receives its own output again. Typed
 * text is reported with a delay, so the tests blur the field, advance fake timers or emit
 * 'store-typed-text' before they read the value. The last test checks VarValueEditor, which works
 * with the same items as a JSON string.
 */
import type {} from '@vitest/browser-playwright'
import type { ValueItem } from '@/api/console/atoms'
import { eventBus_default } from '@/foundation/page/event-bus'
import { withClipboard } from '@/foundation/platform/with-clipboard'
import { message } from '@/ui'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { cdp, page, userEvent } from 'vitest/browser'
import { defineComponent, h, nextTick, shallowRef } from 'vue'
import { createTextItem as text } from './value-items'
import ValueInput from './ValueInput.vue'
import { provideAvailableVariables } from './available-variables'
import VarValueEditor from './VarValueEditor.vue'

const variable = (value: string): ValueItem => ({ type: 'var', value })
/**
 * The function "Item" has one number placeholder. Users count from 1 and Python from 0, so the
 * entry 5 for the variable `names` gives `names[4]`.
 */
const listType = {
  key: 'list',
  desc: 'List',
  channel: '',
  funcList: [{ key: 'at', funcDesc: 'Item @{n:int}', resDesc: 'Any', useSrc: '@{self:self}[@(n:int)]' }],
}

/**
 * Renders the field with a start value of any stored form, such as an array of items or the plain
 * number 0. The returned `value` is what the parent holds now, and `onReport` records each report
 * in order.
 */
function mount(start: unknown, props: Partial<InstanceType<typeof ValueInput>['$props']> = {}) {
  const value = shallowRef(start)
  // Storing the report closes the loop between field and parent. Without it, the field would keep
  // getting the start value as its modelValue.
  const onReport = vi.fn((pieces: ValueItem[]) => (value.value = pieces))
  const screen = render(
    defineComponent(() => {
      provideAvailableVariables({
        types: () => ({ List: listType }),
        processVariables: () => [
          {
            id: '1',
            atomId: '1',
            rowNum: 1,
            anotherName: 'Read',
            types: 'List',
            value: [variable('names')],
            dialogResult: '',
          },
        ],
      })
      // The render function reads `value.value`, so each change of the ref renders the field
      // again. `props` can replace the kind and the label, but not the value or the listener,
      // because these come after it.
      return () =>
        h(ValueInput, {
          kind: 'INPUT_VARIABLE_PYTHON',
          label: 'Value',
          ...props,
          modelValue: value.value,
          'onUpdate:modelValue': onReport,
        })
    }),
  )
  const box = screen.getByRole('textbox', { name: 'Value' })
  // Types at the end of the content. Ctrl+End goes to the end of the last line, wherever focus()
  // has put the caret, and blur() makes the field report without waiting for the typing pause.
  async function type(keys: string): Promise<void> {
    box.element().focus()
    await userEvent.keyboard(`{Control>}{End}{/Control}${keys}`)
    box.element().blur()
  }
  return { value, onReport, box, type, screen }
}

const openChooser = () => page.getByRole('button', { name: 'Select variable' }).click()
/**
 * The label consists of the variable name and the description of its type, so it depends on
 * `listType` and on the flow variable in `mount`.
 */
const chooseNames = () => page.getByRole('button', { name: 'names (List)' }).click()

beforeAll(() => page.viewport(1000, 600))
// Runs after failed tests too, so fake timers or a replaced `message.error` can't affect the next
// test.
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

// Each row has a name, the start value, the keys pressed at the end of the content, and the
// expected items. For example, the number 0 is displayed as the text "0", and typing 1 gives the
// single text "01". Neighbouring texts are expected as one item, and an emptied field as one empty
// text.
test.each<[string, unknown, string, ValueItem[]]>([
  ['HTML code in the text', '<img src=x onerror="alert(1)">', '!', [text('<img src=x onerror="alert(1)">!')]],
  [
    'HTML code in the name of a variable',
    [variable('"><img src=x>')],
    '&lt;',
    [variable('"><img src=x>'), text('&lt;')],
  ],
  [
    'an element with its id',
    [{ type: 'element', value: 'OK', data: '7/a' }],
    '!',
    [{ type: 'element', value: 'OK', data: '7/a' }, text('!')],
  ],
  ['the number 0', 0, '1', [text('01')]],
  ['two typed line breaks', '', 'a{Enter}{Enter}b', [text('a\n\nb')]],
  ['an empty last line', 'a', '{Enter}', [text('a\n')]],
  ['text typed in a stored empty line', 'a\n', 'b', [text('a\nb')]],
  ['an empty line after its text is deleted', 'a\nb', '{Backspace}', [text('a\n')]],
  ['a line break after a variable', [variable('x')], '{Enter}b', [variable('x'), text('\nb')]],
  [
    'a replaced letter in the line after a variable',
    [variable('x'), text('\nb')],
    '{Backspace}c',
    [variable('x'), text('\nc')],
  ],
  [
    'text that replaces a line break after a variable',
    [variable('x'), text('\n')],
    '{Backspace}c',
    [variable('x'), text('c')],
  ],
  [
    'a line break before a variable',
    [text('a'), variable('x')],
    '{ArrowLeft}{Enter}b',
    [text('a\nb'), variable('x')],
  ],
  ['the line break before a deleted variable', [text('a\n'), variable('x')], '{Backspace}', [text('a\n')]],
  [
    'text that replaces a variable in the last line',
    [text('a\n'), variable('x')],
    '{Backspace}b',
    [text('a\nb')],
  ],
  [
    'two variables after the letter between them is deleted',
    [variable('x'), text('-'), variable('y')],
    '{ArrowLeft}{Backspace}',
    [variable('x'), variable('y')],
  ],
  ['spaces', '', ' a  b ', [text(' a  b ')]],
  [
    'text between two variables',
    [variable('x'), variable('y')],
    '{ArrowLeft}-',
    [variable('x'), text('-'), variable('y')],
  ],
  ['the text before a deleted variable', [text('a'), variable('x')], '{Backspace}', [text('a')]],
  [
    'an empty text after everything is deleted',
    [variable('x'), text('a')],
    '{Control>}a{/Control}{Delete}',
    [text('')],
  ],
  [
    'an empty Python expression',
    [{ type: 'python', value: '1' }],
    '{Backspace}',
    [{ type: 'python', value: '' }],
  ],
])(
  'the text field stores exactly the text and variables that the user sees: %s',
  async (_, start, keys, expected) => {
    const { value, box, type } = mount(start)
    // Variable tags and line breaks are the only elements allowed here. If HTML from a text or a
    // variable name were parsed, its `img` would lack the class `ui-at` and be found.
    expect(box.element().querySelector(':not(.ui-at, br)')).toBeNull()
    await type(keys)
    expect(value.value).toEqual(expected)
  },
)

test('the text field emits its value after a typing pause, or immediately if the robot is saved', async () => {
  const { onReport, box, screen } = mount('')
  await box.click()
  // Only the timeout functions are faked, so the test decides when the typing pause ends while the
  // other clock functions stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await userEvent.keyboard('ab')
  vi.advanceTimersByTime(500)
  await userEvent.keyboard('c')
  // No time passes between typing "c" and this event, so the second report can only come from the
  // event.
  eventBus_default.$emit('store-typed-text')
  await userEvent.keyboard('d')
  // The letter "d" is still waiting for the typing pause. Unmounting must report it, or the last
  // input would be lost.
  await screen.unmount()
  // Comparing the whole list of calls also proves that no value is reported twice.
  expect(onReport.mock.calls).toEqual([[[text('ab')]], [[text('abc')]], [[text('abcd')]]])
})

test('while the user composes text with an input method (IME), the text field emits no value', async () => {
  const { value, onReport, box } = mount([variable('x')])
  await box.click()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Starts a composition through the DevTools protocol, with the caret behind the 7 characters.
  // The text stays unfinished until `Input.insertText` replaces it.
  await cdp().send('Input.imeSetComposition', { text: 'fa piao', selectionStart: 7, selectionEnd: 7 })
  vi.advanceTimersByTime(5000)
  // The parent changes the value in the middle of the composition. This write doesn't go through
  // `onReport`, and the last expectation shows that it must not replace what the user is
  // composing.
  value.value = [text('from outside')]
  await nextTick()
  expect(onReport).not.toHaveBeenCalled()
  await cdp().send('Input.insertText', { text: '发票' })
  vi.advanceTimersByTime(500)
  expect(value.value).toEqual([variable('x'), text('发票')])
})

test('if the robot is saved during an IME composition, the text field emits the unfinished text', async () => {
  const { value, box } = mount([variable('x')])
  await box.click()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await composeWithIme('fa piao')
  vi.advanceTimersByTime(5000)
  eventBus_default.$emit('store-typed-text')
  expect(value.value).toEqual([variable('x'), text('fa piao')])
  // The composition continues after the save, so the final characters must replace the letters
  // that were already reported, not follow them.
  await cdp().send('Input.insertText', { text: '发票' })
  vi.advanceTimersByTime(500)
  expect(value.value).toEqual([variable('x'), text('发票')])
})

// The keys move the caret from the end of the content to the place where the character is
// composed.
test.each<[string, ValueItem[], string, ValueItem[]]>([
  [
    'after a variable',
    [text('合计：'), variable('金额')],
    '{End}',
    [text('合计：'), variable('金额'), text('元')],
  ],
  [
    'between two variables',
    [text('a'), variable('x'), variable('y')],
    '{ArrowLeft}',
    [text('a'), variable('x'), text('元'), variable('y')],
  ],
  ['before the first variable', [variable('x'), text('a')], '{Home}', [text('元'), variable('x'), text('a')]],
])(
  'for the cursor position "%s", only the final character of an IME composition is stored',
  async (_, start, keys, expected) => {
    const { value, box } = mount(start)
    box.element().focus()
    await userEvent.keyboard(`{Control>}{End}{/Control}${keys}`)
    // Each step replaces the letters of the step before, as an input method does while the user
    // types. None of "y", "yu" and "yuan" may remain in the value.
    for (const letters of ['y', 'yu', 'yuan']) {
      const caret = { selectionStart: letters.length, selectionEnd: letters.length }
      await cdp().send('Input.imeSetComposition', { text: letters, ...caret })
    }
    await cdp().send('Input.insertText', { text: '元' })
    box.element().blur()
    expect(value.value).toEqual(expected)
  },
)

const composeWithIme = (text: string) =>
  cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })

// Each edit starts with the caret directly behind the variable, which counts as one caret
// position. One Shift+ArrowLeft therefore selects exactly the variable.
test.each<[string, () => Promise<unknown>, string]>([
  ['deleted with Backspace', () => userEvent.keyboard('{Backspace}'), ''],
  ['deleted with Delete', () => userEvent.keyboard('{ArrowLeft}{Delete}'), ''],
  ['replaced by typed text', () => userEvent.keyboard('{Shift>}{ArrowLeft}{/Shift}no'), 'no'],
  [
    'replaced by text from an IME',
    async () => {
      await userEvent.keyboard('{Shift>}{ArrowLeft}{/Shift}')
      for (const letters of ['y', 'yu', 'yuan']) await composeWithIme(letters)
      await cdp().send('Input.insertText', { text: '元' })
    },
    '元',
  ],
])('if a variable is %s, the text field keeps the line break before the variable', async (_, edit, left) => {
  const { value, box } = mount('')
  await box.click()
  // The line break is typed and the variable chosen in the list, so the edit works on content that
  // the user created, not on a stored start value.
  await userEvent.keyboard('ab{Enter}')
  await openChooser()
  await chooseNames()
  await edit()
  box.element().blur()
  expect(value.value).toEqual([text(`ab\n${left}`)])
})

test('if a text field allows only one line, typed and pasted line breaks are removed', async () => {
  const { value, box, type } = mount('a', { kind: 'INPUT', singleLine: true })
  await type('{Enter}b')
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/plain', 'c\r\nd')
  box.element().focus()
  // A paste event created by a script doesn't make the browser insert anything, so the text can
  // only come from the field's own handler. The value is read without a blur, so the handler has
  // to report immediately.
  box.element().dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }))
  expect(value.value).toEqual([text('abcd')])
})

test('if the user pastes HTML over selected text, the text field inserts only the plain text', async () => {
  const { value, box } = mount([variable('x'), text('old!')])
  await box.click()
  // The first key puts the caret before "!", and the next three select "old".
  await userEvent.keyboard('{ArrowLeft}{Shift>}{ArrowLeft>3/}{/Shift}')
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/plain', 'a<b>\r\nc')
  clipboardData.setData('text/html', '<img src=x>')
  box.element().dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }))
  // The tag-like "<b>" stays text, the HTML version of the clipboard is ignored, and "\r\n" is
  // stored as "\n".
  expect(value.value).toEqual([variable('x'), text('a<b>\nc!')])
})

test('Ctrl+Z undoes changes by the user, but not a new value from the parent component', async () => {
  const { value, box, type } = mount([text('a'), variable('x')])
  await type('b')
  const press = (keys: string) => userEvent.keyboard(`{Control>}${keys}{/Control}`)
  await box.click()
  await press('a')
  await withClipboard(() => press('x'))
  await openChooser()
  await chooseNames()
  await userEvent.keyboard('c')
  // Waits for the keys and only then reads the value, so undo and redo must report without a blur.
  const after = async (keys: string) => (await press(keys), value.value)
  // The undo steps go back in this order: typing "c", choosing `names`, cutting everything, typing
  // "b". Then Ctrl+Shift+Z and Ctrl+Y each redo one step.
  expect(await after('z')).toEqual([variable('names')])
  expect(await after('z')).toEqual([text('')])
  expect(await after('z')).toEqual([text('a'), variable('x'), text('b')])
  expect(await after('z')).toEqual([text('a'), variable('x')])
  expect(await after('{Shift>}z{/Shift}')).toEqual([text('a'), variable('x'), text('b')])
  expect(await after('y')).toEqual([text('')])

  // A value from the parent must not be undone, although the user's older steps came before it.
  value.value = [text('other')]
  await nextTick()
  expect(await after('z')).toEqual([text('other')])
})

test.each(['copy', 'cut'])(
  "if no text is selected, the text field doesn't cancel the browser's %s event",
  async (type) => {
    const { box } = mount([variable('x'), text('abc')])
    await box.click()
    await userEvent.keyboard('{ArrowLeft}')
    // The event must be cancelable. Otherwise, `defaultPrevented` would be false even if the field
    // called `preventDefault`.
    const event = new ClipboardEvent(type, { clipboardData: new DataTransfer(), cancelable: true })
    box.element().dispatchEvent(event)
    expect(event.defaultPrevented).toBe(false)
  },
)

test('a variable that is cut and pasted stays a variable, except in a Python expression', async () => {
  const { value, box } = mount([text('a'), variable('x'), text('b')])
  await box.click()
  // Selects "b" and the variable, one caret position each.
  await userEvent.keyboard('{Shift>}{ArrowLeft>2/}{/Shift}')
  await withClipboard(async () => {
    await userEvent.cut()
    expect(value.value).toEqual([text('a')])
    await userEvent.keyboard('{Home}')
    await userEvent.paste()
    // The pasted "b" and the existing "a" are now neighbours and become one text.
    expect(value.value).toEqual([variable('x'), text('ba')])

    // A Python expression is a single item without tags, so the same clipboard content is inserted
    // as the plain characters "xb".
    value.value = [{ type: 'python', value: '1+' }]
    await box.click()
    await userEvent.paste()
  })
  await userEvent.keyboard('!')
  box.element().blur()
  expect(value.value).toEqual([{ type: 'python', value: '1+xb!' }])
})

test('if the user selects a variable, the text field inserts the variable at the last cursor position', async () => {
  const showError = vi.spyOn(message, 'error').mockImplementation(vi.fn())
  const { value, box } = mount('ab')
  await box.click()
  await userEvent.keyboard('{ArrowLeft}')
  await openChooser()
  await chooseNames()
  // Typing without another click shows that the caret is back in the field, directly behind the
  // inserted variable.
  await userEvent.keyboard('-')
  await page.getByRole('button', { name: 'Functions of names' }).click()
  const positionField = page.getByRole('spinbutton')
  await positionField.fill('5')
  await userEvent.keyboard('{Enter}')
  // 1.5 isn't a whole number, so this attempt must show the error and insert nothing.
  await positionField.fill('1.5')
  await page.getByText('Item').click({ position: { x: 4, y: 4 } })
  expect(value.value).toEqual([text('a'), variable('names'), text('-'), variable('names[4]'), text('b')])
  expect(showError).toHaveBeenCalledWith('Enter a whole number above 0')
})

test('if the user double-clicks a variable in the list, the text field inserts the variable only once', async () => {
  const { value } = mount('')
  await openChooser()
  await page.getByRole('button', { name: 'names (List)' }).dblClick()
  expect(value.value).toEqual([variable('names')])
})

test.each([
  ['output', [variable('old')], { kind: 'RESULT' }, [variable('names')]],
  ['workbook', [variable('old')], { holdsOne: true }, [variable('names')]],
  ['Python expression', [{ type: 'python', value: '2 * ' }], {}, [{ type: 'python', value: '2 * names' }]],
])(
  'a selected variable replaces the value of a one-variable field, but extends a Python expression: %s',
  async (_, start, props, expected) => {
    const { value } = mount(start, props)
    // The field hasn't been clicked before, so there is no cursor position from the user, and the
    // name is added at the end of the Python expression.
    await openChooser()
    await chooseNames()
    expect(value.value).toEqual(expected)
  },
)

test('if the user switches to Python mode, text and variables become one Python expression', async () => {
  const { value, box } = mount([variable('x')])
  await box.click()
  await userEvent.keyboard('+1')
  await page.getByRole('button', { pressed: false }).first().click()
  expect(value.value).toEqual([{ type: 'python', value: 'x+1' }])
  await page.getByRole('button', { pressed: true }).click()
  // Switching back doesn't restore the variable: the expression becomes plain text, in which "x"
  // is only a letter.
  expect(value.value).toEqual([text('x+1')])
  await expect.element(box).toHaveTextContent('x+1')
})

test('if the type of a variable changes from text to number, its value becomes a Python expression', async () => {
  const onChanged = vi.fn()
  const screen = render(VarValueEditor, {
    props: { varValue: JSON.stringify([text('a'), text('b')]), varType: 'Str', onChanged },
  })
  await screen.rerender({ varType: 'Int' })
  // The value goes in and comes out as JSON. The two texts are joined with a comma into one
  // expression, and the change is reported exactly once.
  expect(onChanged.mock.calls).toEqual([['[{"type":"python","value":"a,b"}]']])
})
