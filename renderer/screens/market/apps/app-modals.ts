import type { AppKey, MarketApp, MarketAppDetail, MarketAppVersion } from '@/api/console/market'
import { defineModal } from '@/ui'

export interface MarketAchieveProps {
  record: MarketApp
  versionLst: MarketAppVersion[]
  onObtained: () => void
}

export const marketAchieveModal = defineModal<MarketAchieveProps>(() => import('./MarketAchieveModal.vue'))
/**
 * Asks for another name, because the user already has a robot with the name of the shared robot. Resolves to
 * the new name.
 */
export const copyNameModal = defineModal<{ takenName: string }, string>(() => import('./CopyNameModal.vue'))
export const deployRobotModal = defineModal<{ record: MarketApp }>(() => import('./DeployRobotModal.vue'))
export const versionPushModal = defineModal<{ record: MarketApp }>(() => import('./VersionPushModal.vue'))
/**
 * Displays the details of a shared robot. When the user closes the drawer, the promise resolves to these
 * details, or to undefined if they haven't been loaded.
 */
export const appDetailDrawer = defineModal<AppKey, MarketAppDetail>(() => import('./AppDetailDrawer.vue'))
