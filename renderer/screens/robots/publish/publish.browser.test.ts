/*
 * Tests how a robot is published: in the drawer, in offline mode and with interrupted or failing
 * uploads. It also covers the version history and the format of its times. Promises that a test
 * resolves itself hold a request open, so that the test can act in the meantime. The calls to
 * `storeAndReportPageWork` imitate an expiring session, after which the drawer is opened again to
 * see which input comes back.
 */
import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { Refusal } from '@/account/fake-service'
import { useUserStore } from '@/account/user-store'
import { useAppConfigStore } from '@/app/app-config'
import { createDeferred } from '@/foundation/helpers/promises'
import { getOpenModals } from '@/foundation/page/modals'
import { storeAndReportPageWork } from '@/foundation/page/unsaved-work'
import { showTestPage } from '@/account/test-page'
import { publishRobot } from './publish-robot'
import { versionHistoryModal } from './version-history-modal'
import { formatVersionTime } from './format-version-time'

const LATEST = '/api/robot/robot-version/latest-info'
const PUBLISH = '/api/robot/robot-version/publish'
const UPLOAD = '/api/resource/file/upload'
const latest = { version: 2, name: 'Orders', color: '#1677FF', fileId: 'f1', fileName: 'old.txt', icon: null }
const button = (name: string) => page.getByRole('button', { name, exact: true })

/**
 * Opens the drawer and waits for the name of the old attachment, which shows that the form has
 * been filled. `Object.assign` changes the object of the caller instead of a copy, so a test can
 * still replace answers later.
 */
async function openDrawer(answers: Record<string, unknown> = {}) {
  const sent = await showTestPage(Object.assign(answers, { [LATEST]: latest }))
  const onPublished = vi.fn()
  const closed = publishRobot('7', onPublished)
  await expect.element(page.getByText('old.txt')).toBeInTheDocument()
  return { sent, closed, onPublished }
}

/**
 * Imitates choosing a file: puts it into the input and triggers the `change` event that a browser
 * would send. If no input matches `field`, nothing happens, and a later expectation of the test
 * fails.
 */
function attach(name: string, bytes = 1, field = '.ant-upload input'): void {
  const input = document.querySelector<HTMLInputElement>(field)
  const chosen = new DataTransfer()
  chosen.items.add(new File([new Uint8Array(bytes)], name))
  if (input) input.files = chosen.files
  input?.dispatchEvent(new Event('change'))
}

test('if the user double-clicks Publish, the robot is published only once', async () => {
  const answer = createDeferred()
  const { sent, closed, onPublished } = await openDrawer({
    [PUBLISH]: answer.promise,
    '/api/robot/application/pre-submit-after-publish-check': { marketId: 'm' },
  })
  // The request is still pending at the second click, so only the state of the page can prevent a
  // second request.
  await button('Publish').dblClick()
  answer.resolve()
  await closed
  // The attachment `f1` is sent again although the user didn't touch it, and the icon `null` from
  // the server is sent as an empty text.
  expect(sent(PUBLISH)).toMatchObject([
    { robotId: '7', version: 2, icon: '', fileId: 'f1', enableLastVersion: false },
  ])
  expect(onPublished).toHaveBeenCalledExactlyOnceWith('Orders')

  // After the publication, the user is asked whether to submit the robot as well. The `marketId`
  // from the check before must be passed on in that request.
  await button('OK').click()
  await expect.element(page.getByText(/automatically passed the review/)).toBeVisible()
  expect(sent('/api/robot/application/submit-after-publish')).toEqual([
    { robotId: '7', robotVersion: 2, name: 'Orders', marketId: 'm' },
  ])
})

test("a robot can't be published while the upload of its attachment is pending or has failed", async () => {
  const answers: Record<string, unknown> = { [UPLOAD]: new Refusal('Disk full') }
  const { sent, closed } = await openDrawer(answers)
  // The file is one byte larger than 50 MB. It must be refused before the upload, and the old
  // attachment must stay.
  attach('huge.zip', 50 * 1024 * 1024 + 1)
  await expect.element(page.getByText('The file must be smaller than 50 MB')).toBeVisible()
  await expect.element(page.getByText('old.txt')).toBeInTheDocument()
  expect(sent(UPLOAD)).toEqual([])

  attach('failing.txt')
  await expect.element(page.getByText('Disk full')).toBeVisible()
  // A failed upload stays in the list and blocks publishing until the user removes it. Removing it
  // brings back `old.txt`.
  await button('Publish').click()
  await expect.element(page.getByText('Please upload a valid file')).toBeInViewport()
  await expect.element(page.getByText('failing.txt')).toBeVisible()
  await page.getByTitle('Remove file').click()
  await expect.element(page.getByRole('link', { name: 'old.txt' })).toBeInTheDocument()

  const slow = createDeferred<string>()
  answers[UPLOAD] = slow.promise
  attach('mistaken.txt')
  await expect.element(page.getByText('old.txt')).not.toBeInTheDocument()
  // A pending upload can be removed as well, with the same result: the old attachment returns.
  await page.getByTitle('Remove file').click()
  await expect.element(page.getByRole('link', { name: 'old.txt' })).toBeInTheDocument()

  attach('slow.txt')
  await expect.element(page.getByText('slow.txt')).toBeInTheDocument()
  await button('Publish').click()
  await expect.element(page.getByText('Please upload a valid file')).toBeInViewport()
  answers[UPLOAD] = 'f3'
  // This file replaces `slow.txt`, whose upload is still pending. Its own upload succeeds at once
  // with the id `f3`, so the error disappears.
  attach('new.txt')
  await expect.element(page.getByText('Please upload a valid file')).not.toBeInTheDocument()
  // The answer for the replaced file arrives last. Its id `f2` must not overwrite `f3`.
  slow.resolve('f2')
  await button('Publish').click()
  await closed
  expect(sent(PUBLISH)).toMatchObject([{ fileId: 'f3', fileName: 'new.txt' }])
})

test("a robot can't be published while an image in its instructions is being uploaded", async () => {
  const upload = createDeferred<string>()
  const { sent, closed } = await openDrawer({ [UPLOAD]: upload.promise })
  await expect.element(page.getByTitle('Insert Image')).toBeInTheDocument()
  // This selector finds the file input in the toolbar of the text editor instead of the one for
  // attachments.
  attach('steps.png', 1, '[role=toolbar] input')
  await button('Publish').click()
  await expect.element(page.getByText('Please upload a valid file')).toBeInViewport()
  expect(sent(PUBLISH)).toEqual([])
  upload.resolve('f4')
  // The error must disappear as soon as the upload is finished, without another click on Publish.
  await expect.element(page.getByText('Please upload a valid file')).not.toBeInTheDocument()
  await button('Publish').click()
  await closed
  expect(sent(PUBLISH)).toMatchObject([{ useDescription: expect.stringContaining('fileId=f4') }])
})

test('if the session expires, the text typed for publishing is restored only for the same user', async () => {
  // The function is the answer to the check that follows publishing. The input is therefore stored
  // once more when the robot has already been published, and the end of the test expects that the
  // published text isn't restored.
  const sent = await showTestPage({
    [LATEST]: latest,
    '/api/robot/application/pre-submit-after-publish-check': storeAndReportPageWork,
  })
  const introduction = page.getByLabelText('Application Introduction')
  // Removes the open drawer and opens a new one as the user with the given phone number. The other
  // user data stay the same, so only the number tells the users apart. Waiting for the old field
  // to disappear ensures that later checks don't read the old drawer.
  async function openAs(phone: string) {
    for (const modal of [...getOpenModals()]) modal.remove()
    await expect.element(introduction).not.toBeInTheDocument()
    useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone }
    void publishRobot('7')
    await expect.element(introduction).toBeInTheDocument()
  }
  await openAs('1')
  await introduction.fill('Counts the orders')
  storeAndReportPageWork()

  // The order matters. User 2 must not see the text, and opening the drawer as user 2 must not
  // delete it for user 1. User 1 gets it back once, and the next time the field is empty.
  for (const [phone, text] of [
    ['2', ''],
    ['1', 'Counts the orders'],
    ['1', ''],
  ] as const) {
    await openAs(phone)
    await expect.element(introduction).toHaveValue(text)
  }

  await introduction.fill('Counts the orders')
  await button('Publish').click()
  await vi.waitFor(() => expect(sent(PUBLISH)).toHaveLength(1))
  await openAs('1')
  await expect.element(introduction).toHaveValue('')
})

test('if a newer version of a robot was published, an older unsaved description is not restored', async () => {
  const answers: Record<string, unknown> = { [LATEST]: latest }
  const sent = await showTestPage(answers)
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  void publishRobot('7')
  const isUsed = page.getByRole('checkbox', { name: 'Sync and enable this version' })
  await page.getByLabelText('Application Introduction').fill('Typed')
  await page.getByLabelText('Update Log').fill('Mended')
  await isUsed.click()
  storeAndReportPageWork()
  for (const modal of [...getOpenModals()]) modal.remove()
  await expect.element(isUsed).not.toBeInTheDocument()

  // The introduction has changed on the server since the user typed, so `Newer` wins over `Typed`.
  // The update log and the checkbox have no such conflict and keep the input of the user.
  answers[LATEST] = { ...latest, version: 3, introduction: 'Newer' }
  const closed = publishRobot('7')
  await expect.element(isUsed).toBeChecked()
  await expect.element(page.getByText(/was changed elsewhere/)).toBeVisible()
  await button('Publish').click()
  await closed
  expect(sent(PUBLISH)).toMatchObject([
    { version: 3, introduction: 'Newer', updateLog: 'Mended', enableLastVersion: true },
  ])
})

// The avatar changes with each choice in the dialog, even before OK. Cancel must therefore bring
// back the previous icon and colour.
test.each([
  ['OK', { icon: 'avatar-internet-1', color: '#EB2F96' }],
  ['Cancel', { icon: '', color: '#1677FF' }],
])(
  'a robot is published with its new avatar only if the avatar dialog was closed with OK (clicked: %s)',
  async (choice, avatar) => {
    const { sent, closed } = await openDrawer()
    await button('Change Avatar').click()
    await button('#EB2F96').click()
    // Switching from the letter to an icon already selects the first icon, so no further click is
    // needed to get `avatar-internet-1`.
    await page.getByText('Icon', { exact: true }).click()
    await button(choice).click()
    await button('Publish').click()
    await closed
    expect(sent(PUBLISH)).toMatchObject([avatar])
  },
)

test.each([
  [{ path: '/work/7.json' }, 'Published locally: /work/7.json'],
  [new Refusal('Disk full'), 'Local publish failed, please retry'],
])(
  'in offline mode, a robot is published without a form, and a message shows the result: %o',
  async (answer, toast) => {
    const sent = await showTestPage({ '/api/robot/robot-design/publish-local': answer })
    const config = useAppConfigStore()
    vi.spyOn(config, 'appInfo', 'get').mockReturnValue({ ...config.appInfo, offline: true })
    // This resolves for the refusal too, because `publishRobot` turns a failure in offline mode
    // into a message.
    await publishRobot('7')
    await expect.element(page.getByText(toast)).toBeVisible()
    // The drawer would load the latest version, so the missing request shows that it wasn't
    // opened.
    expect(sent(LATEST)).toEqual([])
  },
)

test('restoring an old version replaces the unpublished draft only if the user confirms', async () => {
  const RECOVER = '/api/robot/robot-version/recover-version'
  const versions = [0, 1].map((versionNum) => ({ versionNum, online: 'disable', updateTime: '2026-01-01' }))
  const answer = createDeferred()
  const sent = await showTestPage({
    '/api/robot/robot-version/list4Design': versions,
    [RECOVER]: answer.promise,
  })
  void versionHistoryModal.open({ robotId: '7' })
  // The click needs exactly one matching button, so only one of the two versions may offer to be
  // restored. The request at the end shows that it is version 1.
  await button('Restore editing').click()
  await button('Cancel').click()
  await expect.element(button('Continue recover')).not.toBeInTheDocument()
  await button('Restore editing').click()
  await button('Continue recover').click()
  // A single request after both attempts shows that the cancelled one sent nothing.
  await expect.poll(() => sent(RECOVER)).toHaveLength(1)
  await button('Close').last().click()
  // While the version is being restored, the Close button must not close the dialog.
  expect(getOpenModals().some(({ visible }) => visible)).toBe(true)
  answer.resolve()
  await expect.element(page.getByText('Recovered successfully')).toBeVisible()
  expect(sent(RECOVER)).toEqual([{ robotId: '7', version: 1 }])
})

// The cases lie at the limits of the days. Midnight already counts as today, and 23:59 is
// yesterday although it is only about eight hours before `now` and in another month.
test.each([
  ['2026-03-01 00:00:00', 'Today 00:00'],
  ['2026-02-28 23:59:00', 'Yesterday 23:59'],
  ['2026-02-27 09:05:00', '2026-02-27 09:05'],
  [undefined, '--'],
])('on 2026-03-01, formatVersionTime returns for the time %s: "%s"', (time, text) => {
  expect(formatVersionTime(time, dayjs('2026-03-01 08:00:00'))).toBe(text)
})
