import type { Component } from 'vue'
import GeneralSettingTab from './GeneralSettingTab.vue'

export interface SettingTabRow {
  key: string
  icon: string
  /** Names its text in the catalogue, or is the text. */
  name: string
  component: Component
}

/** The setting center's tabs, in the order of its menu. */
export const settingTabs: SettingTabRow[] = [
  { key: 'commonSetting', icon: 'setting-1', name: 'generalSettings', component: GeneralSettingTab },
]
