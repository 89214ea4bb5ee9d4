/*
 * Runs the rich text editor in a real browser, below a small parent component that feeds each
 * emitted change back to it as its new value. The tests press keys, click and upload files, then
 * compare the HTML that the parent holds. That HTML is both input and output: an assignment to it
 * sets a new text from outside, and reading it gives the last change that the editor reported. The
 * editor writes its own CSS classes, so an unchanged string without classes also shows that
 * nothing was reported.
 */
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { userEvent } from 'vitest/browser'
import { defineComponent, h, nextTick, ref } from 'vue'
import RichTextEditor from './RichTextEditor.vue'

/**
 * Mounts the editor and waits until it is visible, so that a test can click at once. The default
 * `uploadFile` ignores the file and returns a fixed address, which the tests then look for in the
 * HTML.
 */
async function show(value = '', uploadFile = vi.fn(async (_file: File) => 'http://localhost/image.png')) {
  const html = ref(value)
  const onUpdate = vi.fn((changed: string) => (html.value = changed))
  // `html.value` is read inside the inner function, the render function. So each assignment to it
  // renders the editor again with the new text.
  const screen = render(
    defineComponent(
      () => () =>
        h(RichTextEditor, {
          value: html.value,
          placeholder: 'Write here',
          uploadFile,
          'onUpdate:value': onUpdate,
        }),
    ),
  )
  const content = screen.getByRole('textbox')
  await expect.element(content).toBeVisible()
  // Without `exact`, a name would also match buttons whose longer names contain it.
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  return { html, onUpdate, screen, content, button }
}

const selected = () => getSelection()?.toString()

/**
 * Moves the cursor to the start of the line. The key is repeated, because the editor may still be moving the
 * cursor to the previous click.
 */
const moveToStart = () =>
  expect
    .poll(async () => {
      await userEvent.keyboard('{Home}')
      return getSelection()?.anchorOffset
    })
    .toBe(0)

test('if the parent component sets a new text, the rich text editor shows this text and emits no change', async () => {
  const { html, onUpdate, content } = await show('<p>One</p>')
  await content.click()
  await userEvent.keyboard('{End} two')
  await expect.poll(() => html.value).toBe('<p class="ant-typography">One two</p>')

  // Forget the calls caused by typing, so that the check below covers only the change made by the
  // parent.
  onUpdate.mockClear()
  html.value = '<p>Other</p>'
  await expect.element(content).toHaveTextContent('Other')
  expect(onUpdate).not.toHaveBeenCalled()

  await content.click()
  await moveToStart()
  // The word is typed in two parts, because the first part travels to the parent and back. If that
  // moved the cursor, the second part would end up in the wrong place.
  await userEvent.keyboard('Any')
  await userEvent.keyboard('thing ')
  await expect.poll(() => html.value).toBe('<p class="ant-typography">Anything Other</p>')
})

test('the toolbar of the rich text editor changes the format of the selected text', async () => {
  const { html, content, button, screen } = await show('<h4>Deep</h4>')
  await content.click()
  await button('Body').click()
  await screen.getByRole('menuitem', { name: 'Heading 2' }).click()
  await expect.element(button('Heading 2')).toBeVisible()
  expect(html.value).toBe('<h2 class="ant-typography">Deep</h2>')
  // The menu took the focus. The editor must get it back, because the next key press is meant for
  // the text.
  await expect.element(content).toHaveFocus()

  await userEvent.keyboard('{Control>}a{/Control}')
  await button('Bold').click()
  await expect.element(button('Bold')).toHaveAttribute('aria-pressed', 'true')
  await button('Numbered List').click()
  expect(html.value).toContain('<ol><li>')
  expect(html.value).toContain('<strong>Deep</strong>')
})

/**
 * Throws if the input is missing, so that the test fails here and not in the later upload.
 */
function imageInput(screen: Awaited<ReturnType<typeof show>>['screen']) {
  const input = screen.container.querySelector('input[type=file]')
  if (!input) throw new Error('There is no file input')
  return input
}
const image = new File(['png'], 'image.png', { type: 'image/png' })
/**
 * Turns `<p class="ant-typography">one</p>` into `<p>one</p>`, so that the expected strings show
 * only the structure.
 */
const removeClasses = (html: string) => html.replaceAll(/ class="[^"]*"/g, '')

test('if the upload of an image fails, the text in the rich text editor stays unchanged', async () => {
  const uploadFile = vi.fn(async () => Promise.reject(new Error('No room left')))
  const { html, screen } = await show('<p>Text</p>', uploadFile)
  await userEvent.upload(imageInput(screen), image)
  // Wait for the call first. Otherwise, the next check could pass before the upload has even
  // begun.
  await expect.poll(() => uploadFile.mock.calls.length).toBe(1)
  expect(html.value).toBe('<p>Text</p>')
})

// Each row contains the test name, the initial HTML, the HTML expected above the first image, and
// the keys that set the cursor or selection. In the last row, the whole text is selected and must
// still be there afterwards, so the image may not replace it. In the first row, no empty paragraph
// may remain above the image.
test.each([
  ['an empty editor', '', '', '{End}'],
  ['a text', '<p>Text</p>', '<p>Text</p>', '{End}'],
  ['a selected text', '<p>Text</p>', '<p>Text</p>', '{Control>}a{/Control}'],
])(
  'if the user inserts an image into %s and continues typing, the new text appears below the image',
  async (_, value, before, keys) => {
    const { html, content, screen } = await show(value)
    await content.click()
    await userEvent.keyboard(keys)
    const img = '<img src="http://localhost/image.png">'
    await userEvent.upload(imageInput(screen), image)
    // The upload is asynchronous. Keys pressed before the image appears would be written at the
    // old position.
    await expect.poll(() => html.value).toContain(img)
    // There is no click before typing. If the image were still selected, the first letter would
    // replace it.
    await userEvent.keyboard('one')
    await userEvent.upload(imageInput(screen), image)
    // Two images split the HTML into three parts.
    await expect.poll(() => html.value.split(img)).toHaveLength(3)
    await userEvent.keyboard('two')
    await expect.poll(() => removeClasses(html.value)).toBe(`${before}${img}<p>one</p>${img}<p>two</p>`)
  },
)

test('if the user types after pasting an image, the rich text editor keeps the image', async () => {
  const { html, content } = await show('<p>Text</p>')
  await content.click()
  const clipboardData = new DataTransfer()
  const img = '<img src="http://localhost/image.png">'
  clipboardData.setData('text/html', img)
  // Dispatching the event directly makes the test independent of the system's clipboard.
  content.element().dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }))
  // Two letters are needed: the first would replace an image that is still selected, and the
  // second shows that the cursor stays behind the image.
  await userEvent.keyboard('on')
  await expect.poll(() => removeClasses(html.value)).toContain(`${img}<p>on</p>`)
})

test('the grid for the size of a new table grows with the selected size, up to ten rows', async () => {
  const { html, button, screen } = await show()
  await button('Table').click()
  // Returns the number of rows and the number of cells in the first row, or 0 and undefined while
  // the grid isn't shown.
  const cells = () => {
    const rows = Array.from(document.querySelectorAll('.rpa-table-size__row'))
    return [rows.length, rows[0]?.childElementCount]
  }
  await expect.poll(cells).toEqual([4, 4])
  // The arrow keys start from the first cell.
  await userEvent.keyboard('{ArrowDown}'.repeat(12) + '{ArrowRight}'.repeat(3))
  // From the first cell, twelve steps down stop at row 10, and three steps right lead to column 4.
  // The grid shows one column more than selected, so it has 5, but no eleventh row.
  await expect.element(screen.getByText('10 x 4')).toBeVisible()
  expect(cells()).toEqual([10, 5])
  // Eight steps up lead from row 10 to row 2. The result is a table of 2 x 4: one header row with
  // four `th` cells and one row with four `td` cells.
  await userEvent.keyboard('{ArrowUp}'.repeat(8) + '{Enter}')
  await expect.poll(() => html.value.match(/<th /g)).toHaveLength(4)
  expect(html.value.match(/<td /g)).toHaveLength(4)
  await expect.poll(() => document.querySelector('.rpa-table-size')).toBeNull()
})

test('if the user enters a URL for the selected text, the text becomes a link', async () => {
  const { html, content, button, screen } = await show('<p>Portal</p>')
  await content.click()
  await userEvent.keyboard('{Control>}a{/Control}')
  expect(selected()).toBe('Portal')
  await button('Insert Link').click()
  await expect.element(screen.getByPlaceholder('Add Description')).toHaveValue('Portal')
  await expect.element(button('Confirm')).toBeDisabled()
  // Each address has a scheme, so none is added, but the scheme isn't one that links may have. The
  // text must stay as it was.
  for (const refused of ['javascript:alert(1)', 'ftp://example.com']) {
    await screen.getByPlaceholder('Link URL').fill(refused)
    await button('Confirm').click()
    await expect.element(screen.getByText('A link must begin with')).toBeVisible()
    expect(html.value).toBe('<p>Portal</p>')
  }
  await screen.getByPlaceholder('Link URL').fill('example.com')
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => html.value).toContain('href="https://example.com">Portal</a>')
  await expect.element(content).toHaveFocus()
  // After the insertion, the cursor is behind the link, and further text must not become part of
  // it.
  await userEvent.keyboard(' here')
  expect(html.value).toContain('Portal</a> here</p>')
})

test('after a click on Insert Link, the first field of the link form has the focus immediately', async () => {
  const { content, button, screen } = await show('<p>Portal</p>')
  await content.click()
  // The click is dispatched inside the page and followed by a single tick. A simulated user click
  // or a polling check would also accept a focus that arrives later.
  button('Insert Link')
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }))
  await nextTick()
  expect(document.activeElement).toBe(screen.getByPlaceholder('Add Description').element())
})

test('a click into a text that ends with a table emits no change', async () => {
  // Because the text ends with a table, the editor adds an empty line below it after the click.
  // This isn't a change by the user, so it must not be reported.
  const { onUpdate, content } = await show('<p>Prices</p><table><tr><td>3</td></tr></table>')
  await content.getByText('Prices').click()
  expect(onUpdate).not.toHaveBeenCalled()
})

test('if the user inserts a link inside an existing link, the new link splits the existing link in two', async () => {
  const { html, content, button, screen } = await show('<p><a href="https://old.example">Portal</a></p>')
  await content.getByRole('link').click()
  await button('Insert Link').click()
  // Nothing is selected after the click, so the description is empty, but the address comes from
  // the link around the cursor.
  await expect.element(screen.getByPlaceholder('Add Description')).toHaveValue('')
  await expect.element(screen.getByPlaceholder('Link URL')).toHaveValue('https://old.example')
  // The description must be inserted as plain text, and not as an HTML element.
  await screen.getByPlaceholder('Add Description').fill('<b>')
  await screen.getByPlaceholder('Link URL').fill('https://new.example')
  await userEvent.keyboard('{Enter}')
  // The click decides where `Portal` is split, so the pattern accepts different positions, such as
  // `Por<b>tal`.
  await expect.element(content).toHaveTextContent(/^P\w+<b>\w+l$/)
  expect(html.value.match(/(?<=href=")[^"]+/g)).toEqual([
    'https://old.example',
    'https://new.example',
    'https://old.example',
  ])
})
