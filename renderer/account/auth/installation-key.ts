const STORE = 'keys'
const KEY_ID = 'rememberedLogin'

function resultOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

async function openKeys(): Promise<IDBDatabase> {
  const request = indexedDB.open('account', 1)
  request.onupgradeneeded = () => request.result.createObjectStore(STORE)
  return resultOf(request)
}

/**
 * Returns the key that encrypts the remembered password on this computer. The key is created when it is
 * needed for the first time. Scripts can encrypt and decrypt with this key, but can't read or export it.
 */
export async function getInstallationKey(): Promise<CryptoKey> {
  const keys = await openKeys()
  try {
    const stored: CryptoKey | undefined = await resultOf(
      keys.transaction(STORE).objectStore(STORE).get(KEY_ID),
    )
    if (stored) return stored
    const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
      'encrypt',
      'decrypt',
    ])
    await resultOf(keys.transaction(STORE, 'readwrite').objectStore(STORE).add(key, KEY_ID))
    return key
  } finally {
    keys.close()
  }
}
