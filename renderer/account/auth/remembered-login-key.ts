import { utilsManager } from '@/foundation/platform/platform'
import { getInstallationKey } from './installation-key'

/**
 * Returns the key that encrypts the remembered password. The key is derived from the setting
 * `remembered_login_key`. Without this setting, each installation uses its own random key.
 */
export async function getRememberedLoginKey(): Promise<CryptoKey> {
  const { remembered_login_key: passphrase } = await utilsManager.getAppConfig()
  if (!passphrase) return getInstallationKey()
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(passphrase))
  return crypto.subtle.importKey('raw', digest, 'AES-GCM', false, ['encrypt', 'decrypt'])
}
