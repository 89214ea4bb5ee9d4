import type { PluginConfig } from '@common/app'
import { createInstance } from '@module-federation/runtime'
import * as pinia from 'pinia'
import { version as piniaVersion } from 'pinia/package.json'
import * as vue from 'vue'
import type { PluginModule } from './plugin-api'

const ownCopy = (library: object, version: string, requiredVersion: string) => ({
  version,
  lib: () => library,
  shareConfig: { singleton: true, requiredVersion },
})

const host = createInstance({
  name: 'host',
  remotes: [],
  // By versions, a newer copy that a plug-in brings along would win over the page's.
  shareStrategy: 'loaded-first',
  shared: { vue: ownCopy(vue, vue.version, '^3.5.0'), pinia: ownCopy(pinia, piniaVersion, '^3.0.0') },
})

export async function loadRemoteModule({ name, entry }: PluginConfig): Promise<PluginModule | undefined> {
  host.registerRemotes([{ name, entry }])
  return (await host.loadRemote<{ default?: PluginModule }>(`${name}/index`))?.default
}
