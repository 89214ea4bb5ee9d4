/*
 * Tests the round trip of a secret against a fake `safeStorage`. The fake reads the shared
 * `system` object at each call, so a test changes user or backend by assigning to it, and
 * `beforeEach` restores the defaults.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { encryptSecret, decryptSecret } from './secrets'

const system = vi.hoisted(() => ({ isAvailable: true, backend: '', user: '' }))
vi.mock('electron', () => ({
  safeStorage: {
    isAsyncEncryptionAvailable: async () => system.isAvailable,
    getSelectedStorageBackend: () => system.backend,
    // The user's name acts as the key: for `ann`, the bytes of `annsk-1` are stored backwards.
    // After a change to `bob` the decrypted text still starts with `ann`, so decryption throws.
    encryptStringAsync: async (text: string) => Buffer.from(system.user + text).reverse(),
    async decryptStringAsync(bytes: Buffer) {
      const text = bytes.reverse().toString()
      if (!text.startsWith(system.user)) throw new Error('Another key')
      return { result: text.slice(system.user.length) }
    },
  },
}))

beforeEach(() => void Object.assign(system, { isAvailable: true, backend: 'kwallet', user: 'ann' }))

test('decryptSecret returns null if another user has encrypted the secret', async () => {
  const stored = (await encryptSecret('sk-密钥')) ?? ''
  expect(stored).toMatch(/^protected:v1:[\w+/=]+$/)
  expect(await decryptSecret(stored)).toBe('sk-密钥')
  system.user = 'bob'
  expect(await decryptSecret(stored)).toBeNull()
})

// `secrets.ts` asks for the backend only on Linux, so elsewhere `basic_text` would change nothing
// and this case would fail.
test.each([{ isAvailable: false }, ...(process.platform === 'linux' ? [{ backend: 'basic_text' }] : [])])(
  'if the operating system offers no secure encryption, encryptSecret returns null: %j',
  async (state) => {
    Object.assign(system, state)
    expect(await encryptSecret('sk-1')).toBeNull()
    expect(await decryptSecret('sk-1')).toBe('sk-1')
  },
)
