import { Failure } from '../base/failure'
import { t } from '../base/language'
import { currentTime } from '../base/time'
import type { MarketApplication } from './rows/market'
import type { State } from './state'

export function submitApplication(
  { marketApplications, robots }: State,
  application: Omit<MarketApplication, 'robotName' | 'submitAuditTime'>,
): void {
  const { accountId, robotId, appId } = application
  const isWaiting = (row: MarketApplication) =>
    row.status === 'pending' && row.accountId === accountId && row.robotId === robotId && row.appId === appId
  if (marketApplications.find(isWaiting)) {
    throw new Failure(t('已有申请正在等待审核', 'An application is waiting for its audit already'))
  }
  marketApplications.add({
    ...application,
    robotName: robots.get(robotId).name,
    submitAuditTime: currentTime(),
  })
}

/**
 * Returns the status of the latest request for permission to publish a robot in a team market. Returns
 * undefined if there is no such request.
 */
export const getReleaseStatus = ({ marketApplications }: State, robotId: string) =>
  marketApplications.where((row) => row.robotId === robotId && row.applicationType === 'release').at(-1)
    ?.status
