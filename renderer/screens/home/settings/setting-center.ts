import { defineModal } from '@/ui'

export const settingCenter = defineModal(() => import('./SettingCenter.vue'))
