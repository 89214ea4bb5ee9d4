import { memoize, range } from 'es-toolkit'
import { clientOf } from '../../sandbox/engine/client-of.ts'
import { storeRobot } from '../../sandbox/engine/test-robots.ts'
import { openWindow, startSharedClient, signInDemoAccount } from './client.ts'
import type { Benchmark } from './benchmark.ts'

/** Opens the editor with a data table that has ten columns and this many rows. */
const tableWith = memoize(async (rows: number) => {
  const page = await openWindow({ ...(await signInDemoAccount()), i18nextLng: 'en-US' })
  const service = clientOf((await startSharedClient()).port)
  const { robotId } = await storeRobot(service, `Table of ${rows}`)
  const updates = range(rows).flatMap((row) => range(10).map((col) => ({ row, col, value: `${row} ${col}` })))
  await service.post('/scheduler/datatable/update-cells', { project_id: robotId, updates })
  await page.goto(`index.html#/arrange/editorPage?projectId=${robotId}&projectName=Table`)
  await page.getByRole('tab', { name: 'Data Sheet' }).click()
  await page.locator('.bottom-panel [role=button]:not([aria-disabled=true])', { hasText: 'Import' }).waitFor()
  return page
})

/**
 * Deletes a row near the top of the data table, so that all cells below it move up. Measures how many
 * milliseconds it takes until the engine has stored them.
 */
async function deleteRow(rows: number): Promise<number> {
  const page = await tableWith(rows)
  const sheet = page.locator('.bottom-panel canvas[id^=univer-sheet]')
  await sheet.click({ button: 'right', position: { x: 20, y: 54 } })
  const command = page.getByText('Delete Selected Row')
  await command.waitFor()
  const stored = page.waitForResponse('**/datatable/update-cells', { timeout: 60_000 })
  const start = performance.now()
  await command.click()
  await (await stored).finished()
  return performance.now() - start
}

export const deletedRow: Benchmark = {
  name: 'deleting a row near the top of a data table of 15,000 rows, against 1,500',
  limit: 15,
  measure: () => deleteRow(15_000),
  baseline: () => deleteRow(1500),
}
