import { installFakeServer } from '@/account/fake-service'
import { clipboardManager } from '@/foundation/platform/platform'
import { http_default } from '@/foundation/transport/http'
import { ConfigProvider } from '@/ui'
import { beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import RunLogTable from './RunLogTable.vue'
import { logModal } from './viewers'

const LOG = '/api/robot/robot-record/log'
const record = { executeId: '1', robotName: 'Invoices' }
const entries = Array.from({ length: 12_000 }, (_, line) => ({
  event_time: 1_700_000_000,
  data: { msg_str: `text ${line + 1}`, line_id: 'same', log_level: 'error' },
}))

beforeEach(async () => {
  await page.viewport(1280, 750)
  render(ConfigProvider)
  return logModal.close
})

test('if a log with 12,000 lines is opened, the table scrolls to the last line', async () => {
  const copy = vi.spyOn(clipboardManager, 'writeClipboardText').mockResolvedValue()
  installFakeServer({ [LOG]: JSON.stringify(entries) })
  void logModal.open({ record })
  await expect.element(page.getByText('Detailed Log - Invoices')).toBeVisible()
  const last = page.getByText('text 12000')
  await expect.element(last).toBeInViewport()
  expect(page.getByText(/^text \d+$/).elements().length).toBeLessThan(50)

  await page.getByText('--').last().click({ button: 'right' })
  await expect.element(page.getByText('Copy', { exact: true })).not.toBeInTheDocument()
  await last.hover()
  await last.click({ button: 'right' })
  await page.getByText('Copy', { exact: true }).click()
  expect(copy).toHaveBeenCalledWith('text 12000')
})

test('if the log table is only 340 pixels wide, the column with the messages is still visible', async () => {
  const lines = [{ id: '1', position: 0, time: 1_700_000_000, content: 'It has failed' }]
  render(RunLogTable, { props: { lines }, attrs: { style: 'width: 340px' } })
  expect(page.getByText('It has failed').element().clientWidth).toBeGreaterThan(100)
})

test("if the log of a run can't be read, the button Retry loads the log again", async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const answers = { [LOG]: '{"no":"list"}' }
  installFakeServer(answers)
  void logModal.open({ record, type: 'drawer' })
  await expect.element(page.getByText('The log could not be read')).toBeVisible()
  answers[LOG] = JSON.stringify(entries.slice(0, 1))
  await page.getByRole('button', { name: 'Retry' }).click()
  await expect.element(page.getByText('text 1')).toBeVisible()
})

test('if the engine rejects the requests for the log and the data table, both show an error', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const refusal = new Blob(['{"code":"5001","data":null,"message":"Gone"}'])
  vi.spyOn(http_default, 'postBlob').mockResolvedValue({ code: '200', data: refusal })
  void logModal.open({ logPath: 'run.log', dataTablePath: 'run.xlsx' })
  await expect.element(page.getByText('The log could not be read')).toBeVisible()
  await page.getByText('Data Table', { exact: true }).click()
  await expect.element(page.getByText('The data table could not be read')).toBeVisible()
})
