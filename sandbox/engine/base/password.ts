import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'

const SALT_BYTES = 16
const KEY_BYTES = 32

export function hashPassword(password: string): string {
  const salt = randomBytes(SALT_BYTES)
  return Buffer.concat([salt, scryptSync(password, salt, KEY_BYTES)]).toString('base64')
}

/**
 * Checks a password against a stored hash. If the account has no password yet, the hash is empty, and no
 * password is correct.
 */
export function isCorrectPassword(password: string, hash: string): boolean {
  if (!hash) return false
  const bytes = Buffer.from(hash, 'base64')
  const salt = bytes.subarray(0, SALT_BYTES)
  return timingSafeEqual(bytes.subarray(SALT_BYTES), scryptSync(password, salt, KEY_BYTES))
}
