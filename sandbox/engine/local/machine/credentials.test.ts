/*
 * Checks that passwords of credentials don't leak through the list or the files in the work
 * folder, and that the vault detects changed text. The first test follows one credential from its
 * creation to its deletion.
 */
import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { Vault } from '../../base/vault'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()

test('the password of a credential is neither listed nor stored as readable text', async () => {
  await engine.post('/scheduler/credential/create', { name: '邮箱', password: 'opensesame' })
  await expect(engine.post('/scheduler/credential/create', { name: '邮箱', password: '' })).rejects.toThrow(
    '邮箱',
  )
  expect(await engine.get('/scheduler/credential/exists', { name: '邮箱' })).toEqual({ exists: true })
  expect(await engine.get('/scheduler/credential/list')).toEqual([{ name: '邮箱' }])

  // Searches all files in all subfolders. The encoding latin1 turns each byte into one character,
  // so binary files can be searched too.
  const fileContents = readdirSync(engine.workFolder, { recursive: true, encoding: 'utf8' })
    .map((file) => join(engine.workFolder, file))
    .filter((file) => statSync(file).isFile())
    .map((file) => readFileSync(file, 'latin1'))
  expect(fileContents.join()).not.toMatch(/opensesame|b3BlbnNlc2FtZ/)

  await engine.post('/scheduler/credential/delete', { name: '邮箱' })
  expect(await engine.get('/scheduler/credential/exists', { name: '邮箱' })).toEqual({ exists: false })
})

test('Vault.decrypt returns the original text, or throws an error if the encrypted text was changed', () => {
  const keyFile = join(engine.workFolder, 'test.key')
  const encryptedText = new Vault(keyFile).encrypt('密码 p@ss')
  // A second vault with the same key file has to decrypt the text, so the key must come from the
  // file and not from memory.
  expect(new Vault(keyFile).decrypt(encryptedText)).toBe('密码 p@ss')
  // Replaces the first character with one that is certainly different.
  const changedText = (encryptedText.startsWith('A') ? 'B' : 'A') + encryptedText.slice(1)
  expect(() => new Vault(keyFile).decrypt(changedText)).toThrow()
})
