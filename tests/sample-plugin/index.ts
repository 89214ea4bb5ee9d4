import type { PluginModule } from '../../renderer/app/plugins/plugin-api.ts'
import CounterTab from './CounterTab.vue'

export default {
  // The tests install several copies of this plug-in, each with another id.
  activate({ extension: { id }, settings }) {
    if (id === 'faulty') throw new Error('This plug-in fails on purpose.')
    settings.registerSettingsTab({ id, icon: 'plugin', title: `Tab of ${id}`, content: CounterTab })
  },
} satisfies PluginModule
