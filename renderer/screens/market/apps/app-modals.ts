import type { AppKey, MarketApp, MarketAppDetail, MarketAppVersion } from '@/api/console/market'
import { defineModal } from '@/ui'

export interface MarketAchieveProps {
  record: MarketApp
  versionLst: MarketAppVersion[]
  onObtained: () => void
}

export const marketAchieveModal = defineModal<MarketAchieveProps>(() => import('./MarketAchieveModal.vue'))
/** Answers another name for the copy. */
export const copyNameModal = defineModal<{ takenName: string }, string>(() => import('./CopyNameModal.vue'))
export const deployRobotModal = defineModal<{ record: MarketApp }>(() => import('./DeployRobotModal.vue'))
export const versionPushModal = defineModal<{ record: MarketApp }>(() => import('./VersionPushModal.vue'))
/** Answers the detail, if it has arrived. */
export const appDetailDrawer = defineModal<AppKey, MarketAppDetail>(() => import('./AppDetailDrawer.vue'))
