import { safeStorage } from 'electron'
import { log } from '../base/log'

/**
 * Every encrypted text begins with this prefix. Files of older versions contain texts without encryption and
 * without this prefix.
 */
const PROTECTED_PREFIX = 'protected:v1:'

async function hasProtection(): Promise<boolean> {
  // On Linux without a keyring, Electron encrypts with a publicly known password, which protects nothing.
  return (
    (await safeStorage.isAsyncEncryptionAvailable()) &&
    (process.platform !== 'linux' || safeStorage.getSelectedStorageBackend() !== 'basic_text')
  )
}

/**
 * Encrypts a text so that only this user on this computer can decrypt it. Returns null if the operating
 * system offers no encryption.
 */
export async function encryptSecret(secret: string): Promise<string | null> {
  if (!(await hasProtection())) return null
  return PROTECTED_PREFIX + (await safeStorage.encryptStringAsync(secret)).toString('base64')
}

/**
 * Decrypts a text that `encryptSecret` has encrypted. Returns null if another user or another computer has
 * encrypted it. A text that was never encrypted is returned unchanged.
 */
export async function decryptSecret(stored: string): Promise<string | null> {
  if (!stored.startsWith(PROTECTED_PREFIX)) return stored
  if (!(await hasProtection())) return null
  try {
    const encrypted = Buffer.from(stored.slice(PROTECTED_PREFIX.length), 'base64')
    return (await safeStorage.decryptStringAsync(encrypted)).result
  } catch (error) {
    log.warn('Failed to unprotect a secret:', error)
    return null
  }
}
