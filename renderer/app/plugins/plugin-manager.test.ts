/*
 * Runs the real manager, host and context together. Only the list of plug-ins and the module
 * federation runtime are mocked, so each test decides which plug-ins exist and what their modules
 * export. Importing ./remote-modules here loads it before the fake timers start, so the manager's
 * own dynamic import finds it ready.
 */
import type { PluginConfig } from '@common/app'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PluginModule, SettingsTab } from './plugin-api'
import { getPluginContextManager } from './plugin-context'
import { getExtensions, initializePluginManager, loadPlugins } from './plugin-host'
import type { PluginManager } from './plugin-manager'
import './remote-modules'

/**
 * Vitest moves vi.mock above the imports, so the functions that its factories use have to be
 * created in vi.hoisted.
 */
const { getPluginList, loadRemote } = vi.hoisted(() => ({
  getPluginList: vi.fn<() => Promise<PluginConfig[]>>(),
  loadRemote: vi.fn<(path: string) => Promise<{ default?: PluginModule }>>(),
}))
vi.mock('@/foundation/platform/platform', () => ({ utilsManager: { getPluginList } }))
vi.mock('@module-federation/runtime', () => ({
  createInstance: () => ({ registerRemotes() {}, loadRemote }),
}))

/**
 * With version "1", the plug-in "a" gets the instance id "a@1".
 */
const config = (name: string): PluginConfig => ({ name, version: '1', entry: name, enabled: true })
const tab = (id: string, title = id): SettingsTab => ({ id, title, icon: 'plugin', content: {} })

let manager: PluginManager

beforeEach(async () => {
  vi.useFakeTimers()
  for (const level of ['log', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {})
  // The registry of settings pages outlives the manager, so a new manager alone would still show
  // the tabs of the previous test.
  getPluginContextManager().clearAll()
  manager = await initializePluginManager()
})
afterEach(() => {
  vi.useRealTimers()
  vi.resetAllMocks()
})

/**
 * A string works as a list of names with one letter each: "ab" stands for the plug-ins "a" and
 * "b".
 */
async function loadPluginsNamed(names: Iterable<string>): Promise<string[]> {
  getPluginList.mockResolvedValue([...names].map(config))
  return (await loadPlugins()).map(({ instanceId }) => instanceId)
}

test('if a plug-in is still loading after 30 seconds, the client skips it and loads the next plug-in', async () => {
  const onError = vi.fn()
  manager.$on('plugin:error', onError)
  // The path is the name plus "/index". "d/index" sorts after "d" and resolves, whereas "a/index"
  // to "c/index" stay pending forever.
  loadRemote.mockImplementation((path) => new Promise((done) => path > 'd' && done({ default: {} })))
  const started = loadPluginsNamed('abcde')
  await vi.advanceTimersByTimeAsync(29_999)
  // Three plug-ins may load at once, so "d" and "e" wait for a slot. Their own time limit starts
  // only when they get one.
  expect(loadRemote).toHaveBeenCalledTimes(3)
  await vi.advanceTimersByTimeAsync(1)
  expect(await started).toEqual(['d@1', 'e@1'])
  expect(manager.getPlugin('a@1')).toMatchObject({ status: 'failed', error: 'Plugin loading timeout' })
  expect(onError).toHaveBeenCalledTimes(3)

  // A failed plug-in can be loaded again, and success removes the earlier error message.
  loadRemote.mockResolvedValue({})
  expect(await manager.loadPlugin('a@1')).not.toHaveProperty('error')
})

test('if a plug-in replaces the settings tab of another plug-in, the tab keeps its position', async () => {
  const activateOnce = vi.fn<NonNullable<PluginModule['activate']>>(({ settings }) => {
    settings.registerSettingsTab(tab('mail'))
    settings.registerSettingsTab(tab('gone')).dispose()
  })
  const modules: Record<string, PluginModule | undefined> = {
    first: { activate: activateOnce, contributes: { settingsTabs: [tab('chat')] } },
    faulty: {
      activate: () => Promise.reject(new Error('No')),
      contributes: { settingsTabs: [tab('never')] },
    },
    last: { contributes: { settingsTabs: [tab('mail', 'later mail')] } },
  }
  loadRemote.mockImplementation(async (path) => ({ default: modules[path.replace('/index', '')] }))
  // The second "first" yields the record that is already installed, so it isn't activated twice.
  // "faulty" fails before its contributed tab is added.
  await loadPluginsNamed(['first', 'first', 'faulty', 'empty', 'last'])
  const titles = getExtensions()
    .settings.getAll()
    .map(({ title }) => title)
  // "first" leaves "mail" and "chat", as "gone" is disposed at once. "last" then replaces "mail"
  // in the first position.
  expect(titles).toEqual(['later mail', 'chat'])
  expect(activateOnce).toHaveBeenCalledOnce()
})

test("if a plug-in can't be deactivated, the plug-in stays installed", async () => {
  // Only the first call fails, so the second attempt to uninstall the plug-in can succeed.
  const deactivate = vi.fn().mockRejectedValueOnce(new Error('Busy'))
  loadRemote.mockResolvedValue({ default: { deactivate } })
  await loadPluginsNamed('ab')
  await expect(manager.uninstallPlugin('a@1')).rejects.toThrow('Busy')
  await manager.uninstallPlugin('a@1')
  expect(deactivate).toHaveBeenCalledTimes(2)
  await expect(manager.activatePlugin('a@1')).rejects.toThrow('Plugin a@1 not found')

  await manager.destroy()
  // Two calls were for "a"; the third is for "b", which was still active.
  expect(deactivate).toHaveBeenCalledTimes(3)
  expect(manager.getAllPlugins()).toEqual([])
})

test('the list of plug-ins is cached for five minutes', async () => {
  getPluginList.mockRejectedValueOnce(new Error('Gone')).mockResolvedValue([])
  // A failure isn't cached, so the next call asks again. That makes two requests before the cached
  // period begins.
  await expect(manager.getPluginList()).rejects.toThrow('Failed to fetch plugins: Gone')
  await manager.getPluginList()
  vi.advanceTimersByTime(299_999)
  await manager.getPluginList()
  expect(getPluginList).toHaveBeenCalledTimes(2)
  // At exactly 300,000 milliseconds the entry has expired, because its age must be less than the
  // cache time.
  vi.advanceTimersByTime(1)
  await manager.getPluginList()
  expect(getPluginList).toHaveBeenCalledTimes(3)
})
