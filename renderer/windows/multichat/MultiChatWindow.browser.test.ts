/*
 * Tests the chat window from the user's side, with the network, the file system and the other
 * windows replaced by spies. `openChat` renders the window and returns functions that play the
 * server: they call the callbacks that the window passed with its latest request. A test therefore
 * decides when an answer arrives, ends or fails, and then checks the page, the request bodies or
 * the message sent to another window. Tests about files also replace `readFile` before they open
 * the chat, because reading starts when the file is opened.
 */
import { strToU8, zipSync } from 'fflate'
import { afterEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { t } from '@/foundation/i18n/i18n'
import { utilsManager, windowManager } from '@/foundation/platform/platform'
import { sseClient } from '@/foundation/transport/sse'
import contract from './contract.doc?url'
import { readChatSettings } from './chat-query'
import MultiChatWindow from './MultiChatWindow.vue'

// Without this, a replaced `readFile` or `post` would carry over into the next test.
afterEach(() => vi.restoreAllMocks())

/**
 * The exact match matters: "Save" would otherwise also find "Save as output parameter".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
const expectText = (text: string) =>
  expect.element(page.getByText(text, { exact: true }).first()).toBeVisible()

/**
 * The settings pass through a query string and `readChatSettings`, so the tests also cover how the
 * window reads its URL. By default, `emitTo` reports that the message was delivered.
 */
function openChat(query: Record<string, string> = {}) {
  const post = vi.spyOn(sseClient, 'post').mockImplementation(() => new AbortController())
  const emitTo = vi.spyOn(windowManager, 'emitTo').mockResolvedValue(true)
  const closeWindow = vi.spyOn(windowManager, 'closeWindow').mockReturnValue()
  render(MultiChatWindow, {
    props: { query: readChatSettings(String(new URLSearchParams(query))) },
    attrs: { style: 'height: 100vh' },
  })
  // The callbacks are found by their position in the arguments of `post`: 2 receives events, 3
  // receives errors, and `onEnd` in 4 reports the end of the connection. If the order of these
  // parameters changes, the helpers here must change too.
  const receiveEvent = (data: string) => post.mock.lastCall?.[2]({ data })
  const receivePart = (content: string) => receiveEvent(JSON.stringify({ choices: [{ delta: { content } }] }))
  const endAnswer = () => receiveEvent('[DONE]')

  // Without `answer`, the request stays open, so the test can go on while the chat is still
  // waiting for a reply.
  async function ask(question: string, answer?: string): Promise<void> {
    await page.getByRole('textbox').fill(question)
    await userEvent.keyboard('{Enter}')
    if (answer === undefined) return
    receivePart(answer)
    endAnswer()
  }
  return {
    emitTo,
    closeWindow,
    ask,
    receivePart,
    endAnswer,
    failRequest: (error: Error) => post.mock.lastCall?.[3]?.(error),
    closeConnection: () => post.mock.lastCall?.[4]?.onEnd?.(),
    getRequestBodies: () => post.mock.calls.map(([, body]) => body),
  }
}

type Chat = ReturnType<typeof openChat>
const user = (content: string) => ({ role: 'user', content })

// Also covers input that must not be sent: a blank question, and a question asked while an answer
// is pending, which stays in the text box. The answer contains HTML, which must appear as plain
// text.
test('if the user asks a second question, the request also contains the first question and its answer', async () => {
  const chat = openChat({ max_turns: '2', model: 'm', is_save: 'true' })
  await chat.ask(' ')
  await expectText('Please enter a command')
  await chat.ask('One')
  await chat.ask('Too early')
  await expectText('Please wait for the previous conversation to finish')
  await expect.element(page.getByRole('textbox')).toHaveValue('Too early')
  chat.receivePart('<img src=x>')
  chat.endAnswer()
  await expectText('<img src=x>')
  await chat.ask('Two')
  await expect.element(page.getByRole('textbox')).toBeDisabled()
  const earlier = [user('One'), { role: 'assistant', content: '<img src=x>' }]
  // `slice(1)` skips the first request. The comparison with a list of one element also proves that
  // the two refused inputs caused no request.
  expect(chat.getRequestBodies().slice(1)).toEqual([
    { messages: [...earlier, user('Two')], stream: true, model: 'm' },
  ])
  await expect.element(button('Save as output parameter')).not.toBeInTheDocument()
})

// During composition, Enter only confirms the characters. If the chat sent the text, "ni" would no
// longer be in the box when "hao" is typed.
test("if the user ends an IME composition with Enter, the chat doesn't send the text", async () => {
  openChat()
  await page.getByRole('textbox').fill('ni')
  const enter = new KeyboardEvent('keydown', { key: 'Enter', keyCode: 13, isComposing: true })
  page.getByRole('textbox').element().dispatchEvent(enter)
  await userEvent.keyboard('hao')
  await expect.element(page.getByRole('textbox')).toHaveValue('nihao')
})

// Each row has a description, an action that ends the answer, and a pattern for the text that
// remains. Where the action is a comma expression, it first delivers a part and then returns the
// result of the last step, so that a click is awaited. In the row with the long error, the tags
// don't count towards the 200 characters.
test.each<[string, (chat: Chat) => unknown, RegExp]>([
  [
    '"Canceled" if the user stops the answer before its first word',
    () => button('Stop responding').click(),
    /^Canceled$/,
  ],
  [
    'the received text if the user stops the answer',
    (chat) => (chat.receivePart('Half'), button('Stop responding').click()),
    /^Half$/,
  ],
  ['"Canceled" if the answer is empty', (chat) => chat.endAnswer(), /^Canceled$/],
  [
    'the first 200 characters of a long error message',
    (chat) => chat.failRequest(new Error(`<p>${'x'.repeat(300)}</p>`)),
    /^x{200}$/,
  ],
  [
    'a general message if the error has no text',
    (chat) => chat.failRequest(new Error('')),
    /^Unable to respond/,
  ],
  [
    'the received text and an error if the connection is lost',
    (chat) => (chat.receivePart('Half'), chat.closeConnection()),
    /^Half\s+\w+/,
  ],
])('if the chat receives no complete answer, the user sees %s', async (_name, end, answer) => {
  const chat = openChat()
  await chat.ask('Why?')
  await end(chat)
  await expect.poll(() => document.querySelector('.markdown-view')?.textContent.trim()).toMatch(answer)
  await expect.element(button('Stop responding')).not.toBeInTheDocument()
})

// The boxes are ticked in the order C, A, but the saved list must be A, C. The first delivery is
// made to fail: the window has to stay open then, so that the user can save again without losing
// the selection.
test('if the user saves selected answers, the answers are sent in the order of the chat', async () => {
  const chat = openChat({ is_save: '1', reply: '{"reply_event_id":"7"}' })
  for (const question of ['A', 'B', 'C']) await chat.ask(question, `To ${question}`)
  await button('Save as output parameter').click()
  await button('Save').click()
  await expectText('Please select chats to save')
  for (const name of ['C', 'A']) await page.getByRole('checkbox', { name }).click()
  chat.emitTo.mockResolvedValueOnce(false)
  await button('Save').click()
  await expectText(t('dialogForm.notDelivered'))
  expect(chat.closeWindow).not.toHaveBeenCalled()
  await button('Save').click()
  await expect.poll(() => chat.closeWindow).toHaveBeenCalledOnce()
  // `time` is the position of the question in the chat, starting at 1, so A has 1 and C has 3. The
  // id and the timestamp differ in each run, so only their form is checked.
  const savedAnswer = (time: number, query: string) =>
    `{"id":"[^"]+","timestamp":\\d{13},"time":${time},"query":"${query}","answer":"To ${query}"}`
  // The answers are sent as a JSON string, not as an array. The anchors make sure that B is not
  // included.
  const data = expect.stringMatching(`^\\[${savedAnswer(1, 'A')},${savedAnswer(3, 'C')}]$`)
  expect(chat.emitTo.mock.lastCall?.[0]?.data).toEqual({ reply_event_id: '7', data })
})

const paragraph = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`
/**
 * A minimal .docx file: a zip archive with nothing but the document part. Each of its two
 * paragraphs should yield a line that ends with a line break.
 */
const docx = zipSync({
  'word/document.xml': strToU8(
    `<w:document xmlns:w="w">${paragraph('甲方')}${paragraph('乙方')}</w:document>`,
  ),
})

// The first path checks that the suffix is taken from the file name only and in lower case: the
// folder `a.b` contains a dot too, and `TXT` has to be treated like `txt`.
test.each([
  ['C:\\a.b\\NOTES.TXT', strToU8('合同'), '合同'],
  ['gbk.txt', new Uint8Array([0xba, 0xcf, 0xcd, 0xac]), '合同'],
  ['utf-16.txt', new Uint8Array([0xff, 0xfe, 0x08, 0x54, 0x0c, 0x54]), '合同'],
  ['utf-16-be.txt', new Uint8Array([0xfe, 0xff, 0x54, 0x08, 0x54, 0x0c]), '合同'],
  // The text "café, “yes”" in the character encoding of Windows for Western languages.
  [
    'ansi.txt',
    Uint8Array.of(0x63, 0x61, 0x66, 0xe9, 0x2c, 0x20, 0x93, 0x79, 0x65, 0x73, 0x94),
    'caf�, �yes�',
  ],
  ['/a/contract.docx', docx, '甲方\n乙方\n'],
])(
  'if the chat is about the file %s, each request contains the text of the file and one question',
  async (file_path, bytes, text) => {
    vi.spyOn(utilsManager, 'readFile').mockResolvedValue(bytes)
    // `$-$` separates the suggested questions. Clicking one sends it at once.
    const chat = openChat({ file_path, questions: 'Who?$-$When?' })
    await button('When?').click()
    await button('Stop responding').click()
    await chat.ask('Why?')
    // The stopped question "When?" must not appear in the second request, which contains only the
    // file's text and "Why?".
    expect(chat.getRequestBodies()).toEqual(
      ['When?', 'Why?'].map((input) => ({ messages: [user(text), user(input)], stream: true })),
    )
  },
)

test('if the chat is about an old Word file (.doc), the request contains the text of this file', async () => {
  const file = await fetch(contract)
  vi.spyOn(utilsManager, 'readFile').mockResolvedValue(await file.bytes())
  const chat = openChat({ file_path: 'contract.doc' })
  await chat.ask('Who?')
  // Polls, because the text has to be extracted before the request is sent. In the JSON string, a
  // tab is written as a backslash and "t", and line breaks are escaped too, so `.*` can reach
  // across paragraphs.
  await expect
    .poll(() => JSON.stringify(chat.getRequestBodies()))
    .toMatch(/甲方：东方贸易有限公司.*Müller & Söhne GmbH.*螺栓 M8\\t0571.*“交货期” – 三十天 – café 😀/)
})

test('while the chat is still reading a file, the user can already ask and cancel a question', async () => {
  // This promise never settles, so the file stays in the state of being read.
  vi.spyOn(utilsManager, 'readFile').mockReturnValue(new Promise(() => {}))
  await openChat({ file_path: 'long.pdf' }).ask('Who?')
  await expectText('Who?')
  await button('Stop responding').click()
  await expectText('Canceled')
})

test('an earlier question that the user reads stays visible when checkboxes for saving answers appear', async () => {
  const chat = openChat({ is_save: '1' })
  // The long answer makes the chat much taller than the window, so the first question is out of
  // view until the test scrolls back to it.
  await chat.ask('First', 'word '.repeat(2000))
  await chat.ask('Second', 'done')
  const questionOf = (text: string) => page.getByRole('paragraph').filter({ hasText: text })
  await expect.element(questionOf('Second')).toBeInViewport()
  questionOf('First').element().scrollIntoView()
  // When the user selects answers to save, checkboxes appear. They leave less space for the text, so its
  // lines are wrapped again.
  await button('Save as output parameter').click()
  await expectText('Cancel')
  // Gives the new layout and any scrolling that follows it time to happen. Checked at once, the
  // question could still be visible just before the chat jumps away.
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
  await expect.element(questionOf('First')).toBeInViewport()
})

test('if a text file has the encoding GBK, the preview next to the chat shows its text', async () => {
  vi.spyOn(utilsManager, 'readFile').mockResolvedValue(new Uint8Array([0xba, 0xcf, 0xcd, 0xac]))
  openChat({ file_path: 'gbk.txt' })
  await page.getByTitle('gbk.txt').click()
  await expectText('合同')
})

// The first file can't be read at all. The other two are read, but yield no text: one is cut off
// after 3000 bytes, the other has a suffix without an extractor of its own and is decoded as plain
// text.
test.each([
  ['gone.txt', () => Promise.reject(new Error('ENOENT')), 'could not be read'],
  [
    'damaged.doc',
    async () => (await fetch(contract)).bytes().then((bytes) => bytes.slice(0, 3000)),
    'No text',
  ],
  ['program.exe', async () => new Uint8Array([0x4d, 0x5a, 0x90, 0]), 'No text could be found'],
])(
  "if the chat can't read any text in the file %s, the chat shows an error and sends no question",
  async (file_path, read, problem) => {
    vi.spyOn(utilsManager, 'readFile').mockImplementation(read)
    const chat = openChat({ file_path })
    // Wait for the error before asking. Until reading has failed, the chat still accepts
    // questions.
    await expect.element(page.getByRole('main').getByRole('alert')).toHaveTextContent(problem)
    await chat.ask('Why?')
    expect(chat.getRequestBodies()).toEqual([])
  },
)
