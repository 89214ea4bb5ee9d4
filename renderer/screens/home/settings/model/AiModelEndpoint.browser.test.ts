import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { Refusal } from '@/account/fake-service'
import { showTestPage } from '@/account/test-page'
import { createDeferred } from '@/foundation/helpers/promises'
import { utilsManager } from '@/foundation/platform/platform'
import { http_default } from '@/foundation/transport/http'
import { message } from '@/ui'
import AiModelEndpoint from './AiModelEndpoint.vue'

const WRITE = '/scheduler/file/write'
const keyField = page.getByLabelText('API key (optional)')
const probe = page.getByRole('button', { name: 'Test connection' })
const save = page.getByRole('button', { name: 'Save configuration' })
const tested = {
  baseUrl: 'http://localhost:9',
  normalizedBaseUrl: 'http://localhost:9/v1',
  model: 'small',
  persistApiKey: true,
  apiKey: 'locked:4321-derots-ks',
  lastTest: { ok: true, latencyMs: 12, testedAt: 1 },
}

afterEach(() => void vi.restoreAllMocks())

/**
 * Shows the form on a simulated computer that can encrypt keys. If `canDecrypt` is false, the stored key
 * cannot be decrypted.
 */
async function show(answers: Record<string, unknown> = {}, canDecrypt = true) {
  const backwards = (text: string) => [...text].reverse().join('')
  vi.spyOn(utilsManager, 'invoke').mockImplementation(async (channel, ...[text]) => {
    if (channel === 'protect-secret') return `locked:${backwards(String(text))}`
    return canDecrypt ? backwards(String(text).slice(7)) : null
  })
  const data = new Blob([JSON.stringify({ aiModelConfig: tested })])
  vi.spyOn(http_default, 'postBlob').mockResolvedValue({ code: '000000', data })
  const fetch = vi.spyOn(window, 'fetch').mockImplementation(async () => new Response('{}'))
  const sent = await showTestPage({ '/scheduler/window/auto_start/check': {}, ...answers }, () =>
    h(AiModelEndpoint),
  )
  if (canDecrypt) await expect.element(page.getByText('Stored key sk-****1234')).toBeVisible()
  return { sent, fetch }
}

test('another key with the same end must be tested, and is saved protected', async () => {
  const { sent } = await show()
  await expect.element(save).toBeEnabled()
  await keyField.fill('sk-other-1234')
  await expect.element(save).toBeDisabled()
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument()

  await probe.click()
  await save.click()
  await expect.element(keyField).toHaveValue('')
  expect(JSON.stringify(sent(WRITE))).toContain('locked:4321-rehto-ks')
  expect(JSON.stringify(sent(WRITE))).not.toContain('sk-other')
})

test('a stored key that the system can not open for now outlasts a save', async () => {
  const { sent } = await show({}, false)
  await save.click()
  await expect.poll(() => JSON.stringify(sent(WRITE))).toContain(tested.apiKey)
})

test('what is typed during a test has not passed it', async () => {
  const { fetch } = await show()
  const answer = createDeferred<Response>()
  fetch.mockReturnValueOnce(answer.promise)
  await probe.click()
  await page.getByLabelText('Model name').fill('big')
  answer.resolve(new Response('{}'))
  await expect.element(probe).toBeEnabled()
  await expect.element(save).toBeDisabled()
  await page.getByLabelText('Model name').fill('small')
  await expect.element(save).toBeEnabled()
})

test('a write that fails is not reported as saved', async () => {
  await show({ [WRITE]: new Refusal('The disk is full') })
  const success = vi.spyOn(message, 'success')
  await save.click()
  await expect.element(page.getByText('The disk is full')).toBeVisible()
  await expect.element(save).not.toHaveClass('ant-btn-loading')
  expect(success).not.toHaveBeenCalled()
})
