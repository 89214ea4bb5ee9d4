import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import PhoneCode from './PhoneCode.vue'

test('another code can be sent at once after a failure, else only after the countdown', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const sendCaptcha = vi.fn().mockRejectedValueOnce(new Error('Too many codes')).mockResolvedValue(undefined)
  render(PhoneCode, { props: { sendCaptcha, countdownSeconds: 2 } })
  const send = page.getByRole('button', { name: 'Send Code' })
  await send.click()
  await send.click()
  await expect.element(page.getByRole('button', { name: 'Code sent (2s)' })).toBeDisabled()
  await expect.element(page.getByRole('button', { name: 'Code sent (1s)' })).toBeDisabled()
  await send.click()
  expect(sendCaptcha).toHaveBeenCalledTimes(3)
})
