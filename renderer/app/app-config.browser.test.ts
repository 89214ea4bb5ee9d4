import type { UpdateCheckResult } from '@common/app'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { message } from '@/foundation/page/feedback'
import { getOpenModals } from '@/foundation/page/modals'

const checkUpdate = vi.fn<() => Promise<UpdateCheckResult>>()
// `platform.ts` reads `window.UpdaterManager` only once, when it is imported. Therefore set the mock before
// the import below.
window.UpdaterManager = { checkUpdate, quitAndInstall: vi.fn() }
const { useAppConfigStore } = await import('./app-config')

const openModals = getOpenModals()
const dialogs = () => openModals.map(({ props }) => props)
const errorToasts = vi.spyOn(message, 'error')

const manifest = { version: '1.3.0', date: '2026-12-01', body: 'Faster' }
const updateDialogProps = { needUpdate: true, latestVersion: '1.3.0', updateNote: 'Faster' }
const upToDateDialogProps = { needUpdate: false, latestVersion: '0.0.0', updateNote: undefined }

beforeEach(async () => {
  localStorage.removeItem('close_update_modal_version')
  sessionStorage.clear()
  setActivePinia(createPinia())
  for (const modal of [...openModals]) modal.remove()
  vi.clearAllMocks()
  await useAppConfigStore().load()
})

test.each<[title: string, answer: () => Promise<UpdateCheckResult>, dialogs: object[], errorToasts: number]>([
  [
    'an update was downloaded',
    async () => ({ couldUpdate: true, downloaded: true, manifest }),
    [updateDialogProps],
    0,
  ],
  ['an update is being downloaded', async () => ({ couldUpdate: true, downloaded: false, manifest }), [], 0],
  [
    'this version is the latest',
    async () => ({ couldUpdate: false, downloaded: false, manifest }),
    [{ ...upToDateDialogProps, updateNote: 'Faster' }],
    0,
  ],
  ["the update server can't be reached", async () => ({ couldUpdate: false }), [], 1],
  ["the main process can't be reached", () => Promise.reject(new Error('gone')), [], 1],
])(
  'the result of a check for updates is shown only if the user has started the check: %s',
  async (_title, answer, shown, failures) => {
    const store = useAppConfigStore()
    checkUpdate.mockImplementation(answer)
    await store.checkUpdate()
    expect([dialogs(), errorToasts.mock.calls]).toEqual([[], []])
    await store.checkUpdate(true)
    expect(dialogs()).toEqual(shown)
    expect(errorToasts).toHaveBeenCalledTimes(failures)
  },
)

test('if an update is being downloaded, a manual check for updates shows a message about the download', async () => {
  const infoToasts = vi.spyOn(message, 'info').mockClear()
  checkUpdate.mockResolvedValue({ couldUpdate: true, downloaded: false, manifest })
  await useAppConfigStore().checkUpdate(true)
  expect(infoToasts).toHaveBeenCalledExactlyOnceWith('Version 1.3.0 was found and is being downloaded.')
})

test("if the client's updater is disabled, a manual check for updates shows a warning", async () => {
  const warnings = vi.spyOn(message, 'warning')
  checkUpdate.mockResolvedValue({ couldUpdate: false, downloaded: false, manifest: null })
  await useAppConfigStore().checkUpdate(true)
  expect(warnings).toHaveBeenCalledExactlyOnceWith('This installation cannot check for updates.')
  expect(dialogs()).toEqual([])
})

test('in offline mode, a manual check for updates shows a message instead of an error', async () => {
  const { utilsManager } = await import('@/foundation/platform/platform')
  vi.spyOn(utilsManager, 'getAppConfig').mockResolvedValueOnce({ offline_mode: true })
  const infoToasts = vi.spyOn(message, 'info')
  checkUpdate.mockResolvedValue({ couldUpdate: false })
  await useAppConfigStore().load()
  await useAppConfigStore().checkUpdate(true)
  expect([infoToasts.mock.calls, errorToasts.mock.calls]).toEqual([
    [['Updates are not checked in offline mode.']],
    [],
  ])
})

test('if a check for updates is already running, the client starts no second check', async () => {
  const store = useAppConfigStore()
  checkUpdate.mockResolvedValue({ couldUpdate: false, downloaded: false, manifest: null })
  await Promise.all([store.checkUpdate(), store.checkUpdate(true)])
  expect(checkUpdate).toHaveBeenCalledOnce()
  expect(dialogs()).toEqual([])
})

test("if the user has postponed an update, the dialog for this update doesn't open by itself again", () => {
  useAppConfigStore().rejectUpdate('1.3.0')
  useAppConfigStore().rejectUpdate('1.3.0')
  setActivePinia(createPinia())
  const store = useAppConfigStore()
  store.onUpdaterAvailable(JSON.stringify(manifest))
  store.onUpdaterDownloaded()
  expect(dialogs()).toEqual([])
  store.showUpdaterModal()
  expect(dialogs()).toEqual([updateDialogProps])
  openModals[0]?.remove()
  store.onUpdaterAvailable({ ...manifest, version: '1.4.0' })
  store.onUpdaterDownloaded()
  expect(dialogs()).toEqual([{ ...updateDialogProps, latestVersion: '1.4.0' }])
  expect(localStorage.getItem('close_update_modal_version')).toBe('["1.3.0"]')
})

test("if the user has closed the update dialog, reloading the page doesn't open the dialog again", () => {
  const findAgain = (version = '1.3.0') => {
    setActivePinia(createPinia())
    useAppConfigStore().onUpdaterAvailable({ ...manifest, version })
    useAppConfigStore().onUpdaterDownloaded()
    return openModals.length
  }
  expect(findAgain()).toBe(1)
  openModals[0]?.remove()
  expect(findAgain()).toBe(0)
  expect(useAppConfigStore().updaterState).toMatchObject({ couldUpdate: true, downloaded: true })
  expect(findAgain('1.4.0')).toBe(1)
})

test('if the user checks for updates during a download, the update dialog opens after the download', async () => {
  const store = useAppConfigStore()
  const findAgain = () => {
    store.onUpdaterAvailable(manifest)
    store.onUpdaterDownloaded()
    return openModals.length
  }
  findAgain()
  openModals[0]?.remove()
  vi.spyOn(message, 'info').mockImplementation(vi.fn())
  checkUpdate.mockResolvedValue({ couldUpdate: true, downloaded: false, manifest })
  await store.checkUpdate(true)
  expect(findAgain()).toBe(1)
})

test.each(['no JSON', '"1.3.0"', 'null'])(
  'if the stored list of postponed updates is invalid, the update dialog still opens: %s',
  (stored) => {
    localStorage.setItem('close_update_modal_version', stored)
    setActivePinia(createPinia())
    const store = useAppConfigStore()
    store.onUpdaterAvailable(manifest)
    store.onUpdaterDownloaded()
    expect(dialogs()).toEqual([updateDialogProps])
    store.rejectUpdate('1.3.0')
    expect(localStorage.getItem('close_update_modal_version')).toBe('["1.3.0"]')
  },
)

test('if an update arrives while the dialog "latest version" is open, a second dialog shows the update', () => {
  const store = useAppConfigStore()
  store.showUpdaterModal()
  store.onUpdaterAvailable(manifest)
  store.onUpdaterDownloaded()
  expect(dialogs()).toEqual([upToDateDialogProps, updateDialogProps])
})

test.each([
  ['{"code":"ERR_X","message":"net"}', 'ERR_X: net'],
  ['{"code":"","message":"net"}', 'net'],
  ['{"code":"","message":""}', '{"code":"","message":""}'],
  ['no JSON', 'no JSON'],
  ['', undefined],
  [undefined, undefined],
])(
  'if an update download fails with %j while its progress is displayed, this error is shown: %j',
  (payload, text) => {
    const store = useAppConfigStore()
    store.onUpdaterError(payload)
    expect(store.updaterState.error).toBeUndefined()
    store.onUpdaterProgress({ percent: 1, transferred: 1, total: 100, bytesPerSecond: 1, delta: 1 })
    store.onUpdaterError(payload)
    expect(store.updaterState.error).toBe(text)
  },
)
