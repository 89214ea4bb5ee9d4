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

const opened = getOpenModals()
const dialogs = () => opened.map(({ props }) => props)
const toasts = vi.spyOn(message, 'error')

const manifest = { version: '1.3.0', date: '2026-12-01', body: 'Faster' }
const ready = { needUpdate: true, latestVersion: '1.3.0', updateNote: 'Faster' }
const latest = { needUpdate: false, latestVersion: '0.0.0', updateNote: undefined }

beforeEach(async () => {
  localStorage.removeItem('close_update_modal_version')
  sessionStorage.clear()
  setActivePinia(createPinia())
  for (const modal of [...opened]) modal.remove()
  vi.clearAllMocks()
  await useAppConfigStore().load()
})

test.each<[what: string, answer: () => Promise<UpdateCheckResult>, dialogs: object[], toasts: number]>([
  ['a downloaded update', async () => ({ couldUpdate: true, downloaded: true, manifest }), [ready], 0],
  ['an update on its way', async () => ({ couldUpdate: true, downloaded: false, manifest }), [], 0],
  [
    'no update',
    async () => ({ couldUpdate: false, downloaded: false, manifest }),
    [{ ...latest, updateNote: 'Faster' }],
    0,
  ],
  ['no feed', async () => ({ couldUpdate: false }), [], 1],
  ['no shell', () => Promise.reject(new Error('gone')), [], 1],
])('a check that finds %s', async (_what, answer, shown, failures) => {
  const store = useAppConfigStore()
  checkUpdate.mockImplementation(answer)
  await store.checkUpdate()
  expect([dialogs(), toasts.mock.calls]).toEqual([[], []])
  await store.checkUpdate(true)
  expect(dialogs()).toEqual(shown)
  expect(toasts).toHaveBeenCalledTimes(failures)
})

test('an update that is still on its way is told as such', async () => {
  const news = vi.spyOn(message, 'info').mockClear()
  checkUpdate.mockResolvedValue({ couldUpdate: true, downloaded: false, manifest })
  await useAppConfigStore().checkUpdate(true)
  expect(news).toHaveBeenCalledExactlyOnceWith('Version 1.3.0 was found and is being downloaded.')
})

test('an updater that has asked no feed does not call this version the latest', async () => {
  const warnings = vi.spyOn(message, 'warning')
  checkUpdate.mockResolvedValue({ couldUpdate: false, downloaded: false, manifest: null })
  await useAppConfigStore().checkUpdate(true)
  expect(warnings).toHaveBeenCalledExactlyOnceWith('This installation cannot check for updates.')
  expect(dialogs()).toEqual([])
})

test('offline, the user is not asked to try a check again', async () => {
  const { utilsManager } = await import('@/foundation/platform/platform')
  vi.spyOn(utilsManager, 'getAppConfig').mockResolvedValueOnce({ offline_mode: true })
  const news = vi.spyOn(message, 'info')
  checkUpdate.mockResolvedValue({ couldUpdate: false })
  await useAppConfigStore().load()
  await useAppConfigStore().checkUpdate(true)
  expect([news.mock.calls, toasts.mock.calls]).toEqual([[['Updates are not checked in offline mode.']], []])
})

test('while a check runs, no other begins', async () => {
  const store = useAppConfigStore()
  checkUpdate.mockResolvedValue({ couldUpdate: false, downloaded: false, manifest: null })
  await Promise.all([store.checkUpdate(), store.checkUpdate(true)])
  expect(checkUpdate).toHaveBeenCalledOnce()
  expect(dialogs()).toEqual([])
})

test('a version that was put off is offered only when the user asks', () => {
  useAppConfigStore().rejectUpdate('1.3.0')
  useAppConfigStore().rejectUpdate('1.3.0')
  setActivePinia(createPinia())
  const store = useAppConfigStore()
  store.onUpdaterAvailable(JSON.stringify(manifest))
  store.onUpdaterDownloaded()
  expect(dialogs()).toEqual([])
  store.showUpdaterModal()
  expect(dialogs()).toEqual([ready])
  opened[0]?.remove()
  store.onUpdaterAvailable({ ...manifest, version: '1.4.0' })
  store.onUpdaterDownloaded()
  expect(dialogs()).toEqual([{ ...ready, latestVersion: '1.4.0' }])
  expect(localStorage.getItem('close_update_modal_version')).toBe('["1.3.0"]')
})

test('an update whose dialog was closed is not shown by itself again, also by the next page', () => {
  const findAgain = (version = '1.3.0') => {
    setActivePinia(createPinia())
    useAppConfigStore().onUpdaterAvailable({ ...manifest, version })
    useAppConfigStore().onUpdaterDownloaded()
    return opened.length
  }
  expect(findAgain()).toBe(1)
  opened[0]?.remove()
  expect(findAgain()).toBe(0)
  expect(useAppConfigStore().updaterState).toMatchObject({ couldUpdate: true, downloaded: true })
  expect(findAgain('1.4.0')).toBe(1)
})

test('whoever asks for an update that is still on its way sees it then, also a second time', async () => {
  const store = useAppConfigStore()
  const findAgain = () => {
    store.onUpdaterAvailable(manifest)
    store.onUpdaterDownloaded()
    return opened.length
  }
  findAgain()
  opened[0]?.remove()
  vi.spyOn(message, 'info').mockImplementation(vi.fn())
  checkUpdate.mockResolvedValue({ couldUpdate: true, downloaded: false, manifest })
  await store.checkUpdate(true)
  expect(findAgain()).toBe(1)
})

test.each(['no JSON', '"1.3.0"', 'null'])('%s in place of the put-off versions counts as none', (stored) => {
  localStorage.setItem('close_update_modal_version', stored)
  setActivePinia(createPinia())
  const store = useAppConfigStore()
  store.onUpdaterAvailable(manifest)
  store.onUpdaterDownloaded()
  expect(dialogs()).toEqual([ready])
  store.rejectUpdate('1.3.0')
  expect(localStorage.getItem('close_update_modal_version')).toBe('["1.3.0"]')
})

test('an update that arrives while "latest version" is open is offered too', () => {
  const store = useAppConfigStore()
  store.showUpdaterModal()
  store.onUpdaterAvailable(manifest)
  store.onUpdaterDownloaded()
  expect(dialogs()).toEqual([latest, ready])
})

test.each([
  ['{"code":"ERR_X","message":"net"}', 'ERR_X: net'],
  ['{"code":"","message":"net"}', 'net'],
  ['{"code":"","message":""}', '{"code":"","message":""}'],
  ['no JSON', 'no JSON'],
  ['', undefined],
  [undefined, undefined],
])('the failure %j of a visible download reads %j', (payload, text) => {
  const store = useAppConfigStore()
  store.onUpdaterError(payload)
  expect(store.updaterState.error).toBeUndefined()
  store.onUpdaterProgress({ percent: 1, transferred: 1, total: 100, bytesPerSecond: 1, delta: 1 })
  store.onUpdaterError(payload)
  expect(store.updaterState.error).toBe(text)
})
