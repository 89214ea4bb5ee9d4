import type { PluginConfig } from '@common/app'
import { createInstance } from '@module-federation/runtime'
import * as pinia from 'pinia'
import { version as piniaVersion } from 'pinia/package.json'
import * as vue from 'vue'
import type { PluginModule } from './plugin-api'

const createSharedLibrary = (library: object, version: string, requiredVersion: string) => ({
  version,
  lib: () => library,
  shareConfig: { singleton: true, requiredVersion },
})

const host = createInstance({
  name: 'host',
  remotes: [],
  // Plug-ins must use the same copies of Vue and Pinia as this page. With the default strategy, a plug-in
  // that contains a newer version would replace the copies of the page.
  shareStrategy: 'loaded-first',
  shared: {
    vue: createSharedLibrary(vue, vue.version, '^3.5.0'),
    pinia: createSharedLibrary(pinia, piniaVersion, '^3.0.0'),
  },
})

export async function loadRemoteModule({ name, entry }: PluginConfig): Promise<PluginModule | undefined> {
  host.registerRemotes([{ name, entry }])
  return (await host.loadRemote<{ default?: PluginModule }>(`${name}/index`))?.default
}
