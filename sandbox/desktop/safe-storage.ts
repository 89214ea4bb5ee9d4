import type { SafeStorage } from 'electron'

/** Node can't reach the system's key store, and a key in a file beside the secret would protect nothing. */
export const safeStorage: Pick<SafeStorage, 'isAsyncEncryptionAvailable'> = {
  isAsyncEncryptionAvailable: async () => false,
}
