import { storage } from '@/foundation/platform/storage'
import { getRememberedLoginKey } from './remembered-login-key'

interface RememberedLogin {
  /** The phone number or the login name, depending on `authType`. */
  account: string
  password: string
  edition: string
  authType: string
}

const RECORD_KEY = 'user'
const CIPHER = 'AES-GCM'
const IV_LENGTH = 12

const toBase64 = (bytes: Uint8Array) => btoa(String.fromCharCode(...bytes))
const fromBase64 = (text: string) => Uint8Array.from(atob(text), (character) => character.charCodeAt(0))

async function encrypt(text: string): Promise<string> {
  const iv = crypto.getRandomValues(new Uint8Array(IV_LENGTH))
  const key = await getRememberedLoginKey()
  const encrypted = await crypto.subtle.encrypt({ name: CIPHER, iv }, key, new TextEncoder().encode(text))
  return toBase64(new Uint8Array([...iv, ...new Uint8Array(encrypted)]))
}

async function decrypt(text: string): Promise<string> {
  const bytes = fromBase64(text)
  const algorithm = { name: CIPHER, iv: bytes.slice(0, IV_LENGTH) }
  const key = await getRememberedLoginKey()
  return new TextDecoder().decode(await crypto.subtle.decrypt(algorithm, key, bytes.slice(IV_LENGTH)))
}

/**
 * Stores an account and its encrypted password, so that the form is already filled in at the next sign-in.
 */
export async function saveRememberedLogin(
  account: string,
  password: string,
  edition = 'saas',
  authType = 'uap',
): Promise<void> {
  const record: RememberedLogin = { account, password: await encrypt(password), edition, authType }
  storage.set(RECORD_KEY, JSON.stringify(record))
}

/**
 * Returns the stored account and password. Returns undefined if nothing is stored, or if the password can't
 * be decrypted, for instance because the key was lost.
 */
export async function loadRememberedLogin(): Promise<RememberedLogin | undefined> {
  const stored = storage.get(RECORD_KEY)
  if (!stored) return undefined
  try {
    const record: RememberedLogin = JSON.parse(stored)
    return { ...record, password: await decrypt(record.password) }
  } catch {
    return undefined
  }
}

export const clearRememberedLogin = () => storage.remove(RECORD_KEY)
