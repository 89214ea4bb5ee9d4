import { utilsManager } from '@/foundation/platform/platform'
import { installationKey } from './installation-key'

/** The key of the setting `remembered_login_key`; an installation without that setting has a key of its own. */
export async function rememberedLoginKey(): Promise<CryptoKey> {
  const { remembered_login_key: passphrase } = await utilsManager.getAppConfig()
  if (!passphrase) return installationKey()
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(passphrase))
  return crypto.subtle.importKey('raw', digest, 'AES-GCM', false, ['encrypt', 'decrypt'])
}
