import { expect, onTestFinished, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { ReportedError } from '@/foundation/page/failures'
import PhoneCode from './PhoneCode.vue'

test("if a verification code can't be sent, the user can try again without waiting 60 seconds", async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  const sendCaptcha = vi
    .fn()
    .mockRejectedValueOnce(new ReportedError('Too many codes'))
    .mockResolvedValue(undefined)
  render(PhoneCode, { props: { sendCaptcha } })
  const send = page.getByRole('button', { name: 'Send Code' })
  await send.click()
  await send.click()
  await expect.element(page.getByRole('button', { name: 'Code sent (60s)' })).toBeDisabled()
  vi.advanceTimersByTime(59_000)
  await expect.element(page.getByRole('button', { name: 'Code sent (1s)' })).toBeDisabled()
  vi.advanceTimersByTime(1000)
  await send.click()
  expect(sendCaptcha).toHaveBeenCalledTimes(3)
})
