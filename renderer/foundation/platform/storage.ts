type StoreName = 'localStorage' | 'sessionStorage'

/**
 * Access to the browser's storage. `localStorage` is permanent, `sessionStorage` is
 * deleted when the window closes.
 */
export const storage = {
  get: (key: string, store: StoreName = 'localStorage') => window[store].getItem(key),
  set: (key: string, value: string | number | boolean, store: StoreName = 'localStorage') =>
    window[store].setItem(key, String(value)),
  keys: (store: StoreName = 'localStorage') => Object.keys(window[store]),
  remove: (key: string, store: StoreName = 'localStorage') => window[store].removeItem(key),
  clear: (store: StoreName = 'localStorage') => window[store].clear(),
}
