import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { Vault } from '../base/vault'
import { openStateWithSamples } from './samples'

test('if the creation of the sample data is interrupted, the next start creates all samples again', () => {
  const workFolder = mkdtempSync(join(tmpdir(), 'quorvix-samples-'))
  onTestFinished(() => rmSync(workFolder, { recursive: true }))
  // Simulate an interruption: throw an error when the first task is encrypted. By then, the accounts and the
  // first robot have already been saved.
  vi.spyOn(Vault.prototype, 'encrypt').mockImplementationOnce(() => {
    throw new Error('killed')
  })
  expect(() => openStateWithSamples(workFolder)).toThrow('killed')

  const { accounts, robots, tasks } = openStateWithSamples(workFolder)
  expect(accounts.where(({ loginName }) => loginName === 'demo')).toHaveLength(1)
  expect(robots.where(({ name }) => name === '存款计划')).toHaveLength(2)
  expect(tasks.all()).toHaveLength(10)

  tasks.removeWhere(() => true)
  expect(openStateWithSamples(workFolder).tasks.all()).toEqual([])
})
