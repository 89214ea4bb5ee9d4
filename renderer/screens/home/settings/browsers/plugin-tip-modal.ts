import { defineModal } from '@/ui'

export interface PluginTipProps {
  stepImgs: string[]
  /** One text for each picture. */
  stepInfo: string[]
}

export const pluginTipModal = defineModal<PluginTipProps>(() => import('./PluginTipModal.vue'))
