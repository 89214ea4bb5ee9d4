import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { Vault } from '../../base/vault'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()

test('a credential is known by its name, and its password is nowhere to be read', async () => {
  await engine.post('/scheduler/credential/create', { name: '邮箱', password: 'opensesame' })
  await expect(engine.post('/scheduler/credential/create', { name: '邮箱', password: '' })).rejects.toThrow(
    '邮箱',
  )
  expect(await engine.get('/scheduler/credential/exists', { name: '邮箱' })).toEqual({ exists: true })
  expect(await engine.get('/scheduler/credential/list')).toEqual([{ name: '邮箱' }])

  const stored = readdirSync(engine.workFolder, { recursive: true, encoding: 'utf8' })
    .map((file) => join(engine.workFolder, file))
    .filter((file) => statSync(file).isFile())
    .map((file) => readFileSync(file, 'latin1'))
  expect(stored.join()).not.toMatch(/opensesame|b3BlbnNlc2FtZ/)

  await engine.post('/scheduler/credential/delete', { name: '邮箱' })
  expect(await engine.get('/scheduler/credential/exists', { name: '邮箱' })).toEqual({ exists: false })
})

test('the vault gives back what it was given, also after a restart, and notices a change', () => {
  const keyFile = join(engine.workFolder, 'test.key')
  const sealed = new Vault(keyFile).encrypt('密码 p@ss')
  expect(new Vault(keyFile).decrypt(sealed)).toBe('密码 p@ss')
  const changed = (sealed.startsWith('A') ? 'B' : 'A') + sealed.slice(1)
  expect(() => new Vault(keyFile).decrypt(changed)).toThrow()
})
