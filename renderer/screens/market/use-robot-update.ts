import { checkMarketAppUpdate } from '@/api/console/market'
import { checkExecuteRobotUpdate } from '@/api/console/robots'
import { ignoreReportedFailure } from '@/foundation/page/failures'
import { useIntervalFn } from '@vueuse/core'

const POLL_MS = 10_000

interface MarkedRow {
  appId?: string
  robotId?: string
  updateStatus?: number
}

/**
 * Regularly checks whether newer versions exist for the visible robots or apps, and updates `updateStatus` of
 * their rows. Rows that don't come from a market are ignored.
 */
export function useRobotUpdate(
  mode: 'robot' | 'app',
  shownRows: () => MarkedRow[],
  activeMarketId?: () => string | undefined,
): void {
  const check = mode === 'robot' ? checkExecuteRobotUpdate : checkMarketAppUpdate

  async function poll(): Promise<void> {
    const marketRows = shownRows().filter(({ appId }) => appId)
    if (!marketRows.length) return
    const updates = await check({
      marketId: activeMarketId?.(),
      appIdListStr: marketRows.map(({ appId }) => appId).join(','),
      robotIdListStr: mode === 'robot' ? marketRows.map(({ robotId }) => robotId).join(',') : undefined,
    })
    for (const { appId, robotId, updateStatus } of updates) {
      for (const row of shownRows()) {
        if (row.appId === appId && (mode === 'app' || row.robotId === robotId)) {
          row.updateStatus = updateStatus
        }
      }
    }
  }

  // The HTTP client reports a failure to the user, and the next check tries again.
  useIntervalFn(() => void poll().catch(ignoreReportedFailure), POLL_MS)
}
