import { checkMarketAppUpdate } from '@/api/console/market'
import { checkExecuteRobotUpdate } from '@/api/console/robots'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { useIntervalFn } from '@vueuse/core'

const POLL_MS = 10_000

interface MarkedRow {
  appId?: string
  robotId?: string
  updateStatus?: number
}

/**
 * Regularly checks whether there are newer versions of the listed robots, and updates `updateStatus` of their
 * rows. Only robots that come from a team market are checked.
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

  // Ignore failures: the HTTP client has already displayed an error message, and the next check tries again.
  useIntervalFn(() => void poll().catch(rethrowUnlessReported), POLL_MS)
}
