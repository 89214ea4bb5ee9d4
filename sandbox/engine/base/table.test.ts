import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { Table } from './table'

test('if the file of one row is damaged, the table loads all other rows and keeps the damaged file', () => {
  const folder = mkdtempSync(join(tmpdir(), 'quorvix-table-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const logError = vi.spyOn(console, 'error').mockReturnValue()
  const originalTable = Table.open<{ name: string }>(folder)
  const [damaged, intact] = [originalTable.add({ name: 'a' }), originalTable.add({ name: 'b' })]
  const file = join(folder, `${damaged.id}.json`)
  writeFileSync(file, '{"name":"a')

  const reopenedTable = Table.open<{ name: string }>(folder)
  reopenedTable.add({ name: 'c' })
  expect(reopenedTable.all().map(({ name }) => name)).toEqual(['b', 'c'])
  expect(reopenedTable.get(intact.id)).toEqual(intact)
  expect(readFileSync(file, 'utf8')).toBe('{"name":"a')
  expect(logError).toHaveBeenCalledWith(expect.stringContaining(file))
})
