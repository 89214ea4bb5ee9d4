import type { SafeStorage } from 'electron'

/**
 * Reports that encryption isn't available. Node.js can't access the system's key store, and a key in a file
 * next to the encrypted data wouldn't protect the data.
 */
export const safeStorage: Pick<SafeStorage, 'isAsyncEncryptionAvailable'> = {
  isAsyncEncryptionAvailable: async () => false,
}
