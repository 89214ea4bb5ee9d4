import { extension_default } from '@/app/plugins/extension-manager'
import { uniqBy } from 'es-toolkit'
import type { Component } from 'vue'
import About from './About.vue'
import PluginInstallTab from './browsers/PluginInstallTab.vue'
import GeneralSettingTab from './GeneralSettingTab.vue'
import ApiKeyTab from './keys/ApiKeyTab.vue'
import CredentialTab from './keys/CredentialTab.vue'
import AiModelEndpoint from './model/AiModelEndpoint.vue'
import VideoSetting from './recording/VideoSetting.vue'
import ShortcutSettingTab from './ShortcutSettingTab.vue'

export interface SettingTabRow {
  key: string
  icon: string
  /** Translation key of the title, or the title itself. */
  name: string
  component: Component
}

const settingTabs: SettingTabRow[] = [
  { key: 'pluginInstall', icon: 'plugin', name: 'pluginInstallation', component: PluginInstallTab },
  { key: 'commonSetting', icon: 'setting-1', name: 'generalSettings', component: GeneralSettingTab },
  { key: 'videoSetting', icon: 'video', name: 'runRecording', component: VideoSetting },
  { key: 'shortcut', icon: 'shortcut-key', name: 'shortcutKey', component: ShortcutSettingTab },
  { key: 'aiModel', icon: 'magic-wand', name: 'aiModelEndpoint', component: AiModelEndpoint },
  { key: 'apiKey', icon: 'api-key', name: 'apiKeyMg', component: ApiKeyTab },
  { key: 'voucher', icon: 'approval', name: 'voucher', component: CredentialTab },
  { key: 'about', icon: 'info', name: 'about', component: About },
]

/**
 * Returns the built-in tabs of the settings, followed by the tabs of plug-ins. A plug-in can't replace a
 * built-in tab.
 */
export function getSettingTabs(): SettingTabRow[] {
  const tabs = extension_default.extensions?.settings.getAll() ?? []
  const added = tabs.map(({ id, icon, title, content }) => ({
    key: id,
    icon,
    name: title,
    component: content,
  }))
  return uniqBy([...settingTabs, ...added], ({ key }) => key)
}
