/*
 * Tests the problem report dialog from the first validation messages to the sent report. The test
 * attaches images around the limits for type, size and count, lets one upload fail and submits
 * again. The second attempt may upload only the missing image, and the report must be sent once,
 * with the image ids in the order of the list.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { showTestPage } from '@/account/test-page'
import { createDeferred } from '@/foundation/helpers/promises'
import { http_default } from '@/foundation/transport/http'
import { complaintModal } from './complaint-modal'

const SUBMIT = '/api/robot/feedback/submit'
const dialog = page.getByRole('dialog')
const submit = page.getByRole('button', { name: 'Submit' })
const image = (name: string, size = 1, type = 'image/png') => new File([new Uint8Array(size)], name, { type })

/**
 * Selects files in the upload field. The files are created inside the page, because it takes seconds to
 * transfer megabytes from the test runner.
 */
function selectFiles(...files: File[]): void {
  // The files property of an input accepts only a FileList, and a script can build one through a
  // DataTransfer.
  const chosen = new DataTransfer()
  for (const file of files) chosen.items.add(file)
  const input = dialog.element().querySelector('input[type=file]')
  Object.assign(input ?? {}, { files: chosen.files })
  // Assigning files from a script fires no event, so the change event is dispatched by hand.
  input?.dispatchEvent(new Event('change'))
}

test("if the upload of an image fails, the problem report isn't sent until all images are uploaded", async () => {
  const answer = createDeferred()
  const sent = await showTestPage({ [SUBMIT]: answer.promise })
  // The answers are used in call order. The first submit uploads a, b and c, and b fails. The
  // second submit uploads only b, which makes four calls.
  const upload = vi
    .spyOn(http_default, 'postFormData')
    .mockResolvedValueOnce({ code: '000000', data: 'a' })
    .mockRejectedValueOnce(new Error('No room'))
    .mockResolvedValueOnce({ code: '000000', data: 'c' })
    .mockResolvedValueOnce({ code: '000000', data: 'b' })
  void complaintModal.open()
  await submit.click()
  await expect.element(dialog).toHaveTextContent(/(Please select an issue type.*){2}Please enter an issue/)

  await page.getByLabelText('Workflow code error').click()
  await expect.element(dialog).not.toHaveTextContent('Please select an issue type')
  await page.getByRole('textbox').fill('Does not run')
  // The limit is inclusive: huge.png is one byte above 5 MB and is refused, while a.png has
  // exactly 5 MB and is accepted.
  selectFiles(image('huge.png', 5 * 1024 ** 2 + 1), image('a.png', 5 * 1024 ** 2), image('b.png'))
  // The PDF is refused for its type and takes no place, so c.png becomes the third image and
  // fourth.png is one too many.
  selectFiles(image('a.pdf', 1, 'application/pdf'), image('c.png'), image('fourth.png'))
  await expect.element(page.getByText('Only image files are allowed')).toBeVisible()
  await expect.element(page.getByText('File size cannot exceed 5MB')).toBeVisible()
  await expect.element(page.getByText('You can attach up to 3 images')).toBeVisible()

  await submit.click()
  await vi.waitUntil(() => dialog.element().querySelector('.ant-upload-list-item-error'))
  expect(sent(SUBMIT)).toEqual([])
  // The answer of the server is still pending, so the second click of the double click must not
  // send another report.
  await submit.dblClick()
  await vi.waitUntil(() => sent(SUBMIT).length)
  answer.resolve()
  await expect.element(dialog).not.toBeInTheDocument()
  expect(upload).toHaveBeenCalledTimes(4)
  expect(sent(SUBMIT)).toEqual([
    {
      username: '',
      categories: '{"内容安全类":[],"功能缺陷类":["codeError"]}',
      description: 'Does not run',
      imageIds: ['a', 'b', 'c'],
    },
  ])
})
