import { checkMarketAppUpdate } from '@/api/console/market'
import { checkExecuteRobotUpdate } from '@/api/console/robots'
import { ignoreTold } from '@/foundation/page/failures'
import { useIntervalFn } from '@vueuse/core'

const POLL_MS = 10_000

interface MarkedRow {
  appId?: string
  robotId?: string
  updateStatus?: number
}

/** Keeps the update marks of a list's shown rows current, for those that came from a market. */
export function useRobotUpdate(
  mode: 'robot' | 'app',
  shownRows: () => MarkedRow[],
  activeMarketId?: () => string | undefined,
): void {
  const check = mode === 'robot' ? checkExecuteRobotUpdate : checkMarketAppUpdate

  async function poll(): Promise<void> {
    const asked = shownRows().filter(({ appId }) => appId)
    if (!asked.length) return
    const answers = await check({
      marketId: activeMarketId?.(),
      appIdListStr: asked.map(({ appId }) => appId).join(','),
      robotIdListStr: mode === 'robot' ? asked.map(({ robotId }) => robotId).join(',') : undefined,
    })
    for (const { appId, robotId, updateStatus } of answers) {
      for (const row of shownRows()) {
        if (row.appId === appId && (mode === 'app' || row.robotId === robotId)) {
          row.updateStatus = updateStatus
        }
      }
    }
  }

  // The HTTP client tells of a failure, and the next poll tries again.
  useIntervalFn(() => void poll().catch(ignoreTold), POLL_MS)
}
