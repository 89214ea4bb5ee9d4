import { defineModal } from '@/ui'

export interface PluginTipProps {
  stepImgs: string[]
  /** The explanations of the pictures, in the same order as `stepImgs`. */
  stepInfo: string[]
}

export const pluginTipModal = defineModal<PluginTipProps>(() => import('./PluginTipModal.vue'))
