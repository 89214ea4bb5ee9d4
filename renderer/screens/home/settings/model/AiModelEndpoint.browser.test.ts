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
const testButton = page.getByRole('button', { name: 'Test connection' })
const saveButton = page.getByRole('button', { name: 'Save configuration' })
const storedConfig = {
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
async function showForm(answers: Record<string, unknown> = {}, canDecrypt = true) {
  const backwards = (text: string) => [...text].reverse().join('')
  vi.spyOn(utilsManager, 'invoke').mockImplementation(async (channel, ...[text]) => {
    if (channel === 'protect-secret') return `locked:${backwards(String(text))}`
    return canDecrypt ? backwards(String(text).slice(7)) : null
  })
  const data = new Blob([JSON.stringify({ aiModelConfig: storedConfig })])
  vi.spyOn(http_default, 'postBlob').mockResolvedValue({ code: '000000', data })
  const fetch = vi.spyOn(window, 'fetch').mockImplementation(async () => new Response('{}'))
  const sent = await showTestPage({ '/scheduler/window/auto_start/check': {}, ...answers }, () =>
    h(AiModelEndpoint),
  )
  if (canDecrypt) await expect.element(page.getByText('Stored key sk-****1234')).toBeVisible()
  return { sent, fetch }
}

test('a new API key for the language model can only be saved after a successful connection test', async () => {
  const { sent } = await showForm()
  await expect.element(saveButton).toBeEnabled()
  await keyField.fill('sk-other-1234')
  await expect.element(saveButton).toBeDisabled()
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument()

  await testButton.click()
  await saveButton.click()
  await expect.element(keyField).toHaveValue('')
  expect(JSON.stringify(sent(WRITE))).toContain('locked:4321-rehto-ks')
  expect(JSON.stringify(sent(WRITE))).not.toContain('sk-other')
})

test("if the stored API key can't be decrypted, saving the model settings doesn't delete the key", async () => {
  const { sent } = await showForm({}, false)
  await saveButton.click()
  await expect.poll(() => JSON.stringify(sent(WRITE))).toContain(storedConfig.apiKey)
})

test('if the user changes the model name during the connection test, the save button stays disabled', async () => {
  const { fetch } = await showForm()
  const answer = createDeferred<Response>()
  fetch.mockReturnValueOnce(answer.promise)
  await testButton.click()
  await page.getByLabelText('Model name').fill('big')
  answer.resolve(new Response('{}'))
  await expect.element(testButton).toBeEnabled()
  await expect.element(saveButton).toBeDisabled()
  await page.getByLabelText('Model name').fill('small')
  await expect.element(saveButton).toBeEnabled()
})

test("if the model settings can't be written to the disk, an error appears and no success message", async () => {
  await showForm({ [WRITE]: new Refusal('The disk is full') })
  const success = vi.spyOn(message, 'success')
  await saveButton.click()
  await expect.element(page.getByText('The disk is full')).toBeVisible()
  await expect.element(saveButton).not.toHaveClass('ant-btn-loading')
  expect(success).not.toHaveBeenCalled()
})
