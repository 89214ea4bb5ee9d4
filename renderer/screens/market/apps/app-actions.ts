import {
  checkUsePermission,
  deleteMarketApp,
  getMarketAppVersionList,
  submitUseApplication,
  type AppKey,
  type MarketApp,
} from '@/api/console/market'
import { createQuestions } from '@/foundation/helpers/questions'
import { t } from '@/foundation/i18n/i18n'
import { confirm, confirmDelete, message } from '@/ui'
import { tellOutcome } from '../tell-outcome'
import { marketAchieveModal } from './app-modals'

const toldAs = (fallback: string) => (failure: Error) => {
  void message.error(failure.message || fallback)
  throw failure
}

async function applyForUse(app: AppKey): Promise<void> {
  const content = t('market.insufficientPermissionNeedApplyConfirm')
  if (!(await confirm({ title: t('prompt'), content }))) return
  await submitUseApplication(app).catch(toldAs(t('market.applicationSendFail')))
  void message.success(t('market.applicationSent'))
}

const newPress = createQuestions()

/** Opens the dialog that obtains the app, or offers to apply for it, while the card pressed last still shows. */
export async function obtainApp(
  record: MarketApp,
  isShown: () => boolean,
  onObtained: () => void,
): Promise<void> {
  const app = { appId: record.appId, marketId: record.marketId }
  const isNewest = newPress()
  const permission = await checkUsePermission(app).catch(toldAs(t('common.operationFail')))
  const versionLst = permission === 0 ? [] : await getMarketAppVersionList(record)
  if (!isNewest() || !isShown()) return
  if (permission === 0) return applyForUse(app)
  void marketAchieveModal.open({ record, versionLst, onObtained })
}

/** Answers whether it was done. */
export async function unpublishApp({ appId, marketId, appName }: MarketApp): Promise<boolean> {
  if (!(await confirmDelete(t('market.unpublishConfirm', { name: appName })))) return false
  return tellOutcome(await deleteMarketApp({ appId, marketId }), 'common.operationSuccess')
}
