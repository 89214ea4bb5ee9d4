import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { Table } from './table'

test('a damaged file costs its own row only, and stays', () => {
  const folder = mkdtempSync(join(tmpdir(), 'quorvix-table-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const first = Table.open<{ name: string }>(folder)
  const [damaged, whole] = [first.add({ name: 'a' }), first.add({ name: 'b' })]
  const file = join(folder, `${damaged.id}.json`)
  writeFileSync(file, '{"name":"a')

  const table = Table.open<{ name: string }>(folder)
  table.add({ name: 'c' })
  expect(table.all().map(({ name }) => name)).toEqual(['b', 'c'])
  expect(table.get(whole.id)).toEqual(whole)
  expect(readFileSync(file, 'utf8')).toBe('{"name":"a')
  expect(log).toHaveBeenCalledWith(expect.stringContaining(file))
})
