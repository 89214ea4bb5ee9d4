import { safeStorage } from 'electron'
import { log } from '../base/log'

/** Tells a protected value from a plain one that an older file holds. */
const PROTECTED_PREFIX = 'protected:v1:'

async function hasProtection(): Promise<boolean> {
  // Without a key ring, Linux encrypts with a password that everybody knows.
  return (
    (await safeStorage.isAsyncEncryptionAvailable()) &&
    (process.platform !== 'linux' || safeStorage.getSelectedStorageBackend() !== 'basic_text')
  )
}

/** A text that only this user on this machine can turn back; null where the system offers no protection. */
export async function protectSecret(secret: string): Promise<string | null> {
  if (!(await hasProtection())) return null
  return PROTECTED_PREFIX + (await safeStorage.encryptStringAsync(secret)).toString('base64')
}

/** A plain value comes back as it is; null when a protected one can't be opened here. */
export async function unprotectSecret(stored: string): Promise<string | null> {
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
