/*
 * Opens the share dialog for a robot only after two checks: the robot isn't being edited, and the
 * list of team markets isn't empty. Otherwise, a message takes the dialog's place.
 */
import { getTeamMarketList, type TeamMarket } from '@/api/console/market-teams'
import type { DesignRobotRecord } from '@/api/console/robots'
import { t } from '@/foundation/i18n/i18n'
import { defineModal, globalLoading, message } from '@/ui'

export interface ShareRobotProps {
  record: DesignRobotRecord
  marketList: TeamMarket[]
  onShared: () => void
}

const shareRobotModal = defineModal<ShareRobotProps>(() => import('./ShareRobotModal.vue'))

export async function shareToMarket(record: DesignRobotRecord, onShared: () => void): Promise<void> {
  if (record.publishStatus === 'editing') return void message.info(t('market.notSupportShareWhileEditing'))
  globalLoading.open({ msg: t('loading') })
  // Closes the loading indicator on failure too; the rejection still reaches the caller.
  const marketList = await getTeamMarketList().finally(() => globalLoading.close())
  if (!marketList.length) return void message.warning(t('market.noTeamJoinTip'))
  await shareRobotModal.open({ record, marketList, onShared })
}
