/*
 * Checks which image files are refused before a request goes out, and that a name conflict leads
 * to a second save with the picture id from the first upload. The upload request and the `save` of
 * the image store are mocked, so the tests compare what reaches them.
 */
import { expect, test, vi } from 'vitest'
import { http_default } from '@/foundation/transport/http'
import { RequestError } from '@/foundation/transport/request-error'
import { namePrompt } from '@/ui'
import { openFakeRobot } from '../../project/fake-robot'
import { useCvStore } from './cv-store'
import { uploadImage } from './upload-image'

/**
 * The limit itself is already refused, while `LIMIT - 1` in the last test passes.
 */
const LIMIT = 10 * 1024 * 1024
const fileOf = (name: string, size = 1) => new File([new Uint8Array(size)], name)

async function setUp() {
  const { toasts } = await openFakeRobot({ main: [] })
  const upload = vi.spyOn(http_default, 'postFormData').mockResolvedValue({ code: '000000', data: 'file' })
  return { toasts, upload, save: vi.spyOn(useCvStore(), 'save').mockResolvedValue('1') }
}

test.each([
  ['a.png', LIMIT, 'smaller than 10MB'],
  ['a.gif', 1, 'Only png'],
  [' .png', 1, 'image name'],
])(
  'for the image file "%s" with %i bytes, uploadImage shows the error "%s" and sends no request',
  async (name, size, reason) => {
    const { toasts, upload } = await setUp()
    await uploadImage(fileOf(name, size))
    expect([toasts, upload.mock.calls]).toEqual([[expect.stringContaining(reason)], []])
  },
)

test('if the name of an uploaded image is already used, the user can rename it without a second upload', async () => {
  const { upload, save } = await setUp()
  // Only the first save rejects. The second falls back to the id "1" from `setUp`.
  save.mockRejectedValueOnce(new RequestError('', '600000', false))
  // Plays the user who enters another name. `saveCvItem` removes the space, so "New logo" arrives
  // as "Newlogo".
  vi.spyOn(namePrompt, 'open').mockImplementation(
    async (question) => void (await question.save?.('New logo')),
  )
  await uploadImage(fileOf('Logo.PNG', LIMIT - 1), 'Icons')
  expect(upload).toHaveBeenCalledOnce()
  expect(save.mock.calls).toMatchObject([
    [{ name: 'Logo', imageId: 'file' }, 'Icons'],
    [{ name: 'Newlogo', imageId: 'file' }, 'Icons'],
  ])
})
