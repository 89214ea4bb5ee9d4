/*
 * Saves a login, reads it back, then changes the key and expects no login at all. Only the app
 * configuration is mocked; encryption and storage really run.
 */
import { utilsManager } from '@/foundation/platform/platform'
import { afterEach, expect, test, vi } from 'vitest'
import { clearRememberedLogin, loadRememberedLogin, saveRememberedLogin } from './remembered-login'

const config = vi.spyOn(utilsManager, 'getAppConfig')
/**
 * Without an argument, the key comes from `getInstallationKey`.
 */
const useKey = (remembered_login_key?: string) =>
  config.mockResolvedValue({ offline_mode: false, remembered_login_key })

afterEach(clearRememberedLogin)

test.each([
  ['created by the installation', undefined],
  ['from the settings', 'x8#Kq2!vT6zP$mW9cR4&nB7yH1@eL5sD'],
])(
  "if the encryption key changes, the remembered password can't be decrypted (previous key: %s)",
  async (_name, key) => {
    useKey(key)
    await saveRememberedLogin('13800000000', 'Geheim 密码')
    expect(localStorage.getItem('user')).not.toContain('Geheim')
    expect(await loadRememberedLogin()).toMatchObject({ account: '13800000000', password: 'Geheim 密码' })

    // AES-GCM authenticates the data, so a wrong key makes decryption fail instead of returning
    // garbage.
    useKey('another')
    expect(await loadRememberedLogin()).toBeUndefined()
  },
)
