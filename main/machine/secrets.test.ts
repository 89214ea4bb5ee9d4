import { beforeEach, expect, test, vi } from 'vitest'
import { protectSecret, unprotectSecret } from './secrets'

const system = vi.hoisted(() => ({ isAvailable: true, backend: '', user: '' }))
vi.mock('electron', () => ({
  safeStorage: {
    isAsyncEncryptionAvailable: async () => system.isAvailable,
    getSelectedStorageBackend: () => system.backend,
    encryptStringAsync: async (text: string) => Buffer.from(system.user + text).reverse(),
    async decryptStringAsync(bytes: Buffer) {
      const text = bytes.reverse().toString()
      if (!text.startsWith(system.user)) throw new Error('Another key')
      return { result: text.slice(system.user.length) }
    },
  },
}))

beforeEach(() => void Object.assign(system, { isAvailable: true, backend: 'kwallet', user: 'ann' }))

test('a protected secret opens for its user alone', async () => {
  const stored = (await protectSecret('sk-密钥')) ?? ''
  expect(stored).toMatch(/^protected:v1:[\w+/=]+$/)
  expect(await unprotectSecret(stored)).toBe('sk-密钥')
  system.user = 'bob'
  expect(await unprotectSecret(stored)).toBeNull()
})

test.each([{ isAvailable: false }, ...(process.platform === 'linux' ? [{ backend: 'basic_text' }] : [])])(
  'a system with %j protects nothing, and still reads a plain value',
  async (lack) => {
    Object.assign(system, lack)
    expect(await protectSecret('sk-1')).toBeNull()
    expect(await unprotectSecret('sk-1')).toBe('sk-1')
  },
)
