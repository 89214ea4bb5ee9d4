import type { PluginConfig } from '@common/app'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { loadPlugins } from './load-plugins'
import type { PluginModule, SettingsTab } from './plugin-api'
import { settingsExtension } from './plugin-context'
import { PluginManager } from './plugin-manager'

const config = (name: string): PluginConfig => ({ name, version: '1', entry: name, enabled: true })
const tab = (id: string, title = id): SettingsTab => ({ id, title, icon: 'plugin', content: {} })

beforeEach(() => {
  vi.useFakeTimers()
  for (const level of ['log', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {})
  settingsExtension.clear()
})
afterEach(() => vi.useRealTimers())

test('three load at a time, and those that hang give their places up to the rest', async () => {
  const load = vi.fn(({ name }: PluginConfig) => new Promise<PluginModule>((done) => name > 'c' && done({})))
  const manager = new PluginManager(load)
  const started = loadPlugins(manager, [...'abcde'].map(config))
  await vi.advanceTimersByTimeAsync(29_999)
  expect(load).toHaveBeenCalledTimes(3)
  await vi.advanceTimersByTimeAsync(1)
  expect((await started).map(({ instanceId }) => instanceId)).toEqual(['d@1', 'e@1'])
  expect(manager.installPlugin(config('a'))).toMatchObject({
    status: 'failed',
    error: 'Plugin loading timeout',
  })

  load.mockResolvedValue({})
  expect(await manager.loadPlugin('a@1')).not.toHaveProperty('error')
})

test('tabs stand in the order of their first registration, whatever fails between them', async () => {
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
  const manager = new PluginManager(async ({ name }) => modules[name])
  await loadPlugins(manager, ['first', 'first', 'faulty', 'empty', 'last'].map(config))
  expect([...settingsExtension.values()].map(({ title }) => title)).toEqual(['later mail', 'chat'])
  expect(activateOnce).toHaveBeenCalledOnce()
})

test('a plug-in is uninstalled only once it has let itself be deactivated', async () => {
  const deactivate = vi.fn().mockRejectedValueOnce(new Error('Busy'))
  const manager = new PluginManager(async () => ({ deactivate }))
  await loadPlugins(manager, [config('a')])
  await expect(manager.uninstallPlugin('a@1')).rejects.toThrow('Busy')
  await manager.uninstallPlugin('a@1')
  expect(deactivate).toHaveBeenCalledTimes(2)
  await expect(manager.activatePlugin('a@1')).rejects.toThrow('Plugin a@1 not found')
})
