import {
  checkUsePermission,
  deleteMarketApp,
  getMarketAppVersionList,
  submitUseApplication,
  type AppKey,
  type MarketApp,
} from '@/api/console/market'
import { createLatestRequestCheck } from '@/foundation/helpers/latest-request-check'
import { t } from '@/foundation/i18n/i18n'
import { confirm, confirmDelete, message } from '@/ui'
import { showAndReturnResult } from '../show-and-return-result'
import { marketAchieveModal } from './app-modals'

const createErrorReporter = (defaultText: string) => (failure: Error) => {
  void message.error(failure.message || defaultText)
  throw failure
}

async function applyForUse(app: AppKey): Promise<void> {
  const content = t('market.insufficientPermissionNeedApplyConfirm')
  if (!(await confirm({ title: t('prompt'), content }))) return
  await submitUseApplication(app).catch(createErrorReporter(t('market.applicationSendFail')))
  void message.success(t('market.applicationSent'))
}

const startRequest = createLatestRequestCheck()

/**
 * Opens the dialog in which the user obtains a copy of a shared robot. Users without permission can apply for
 * it instead. Nothing opens if the user has clicked another robot in the meantime, or if the robot is no
 * longer visible.
 */
export async function openObtainRobotDialog(
  record: MarketApp,
  isStillVisible: () => boolean,
  onObtained: () => void,
): Promise<void> {
  const app = { appId: record.appId, marketId: record.marketId }
  const isNewest = startRequest()
  const permission = await checkUsePermission(app).catch(createErrorReporter(t('common.operationFail')))
  const versionLst = permission === 0 ? [] : await getMarketAppVersionList(record)
  if (!isNewest() || !isStillVisible()) return
  if (permission === 0) return applyForUse(app)
  void marketAchieveModal.open({ record, versionLst, onObtained })
}

/**
 * Removes a shared robot from its team market after the user has confirmed this. Resolves to whether the
 * robot was removed.
 */
export async function unpublishApp({ appId, marketId, appName }: MarketApp): Promise<boolean> {
  if (!(await confirmDelete(t('market.unpublishConfirm', { name: appName })))) return false
  return showAndReturnResult(await deleteMarketApp({ appId, marketId }), 'common.operationSuccess')
}
