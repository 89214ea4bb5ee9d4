import { dissolveTeamMarket, leaveTeamMarket } from '@/api/console/market-teams'
import { TEAMMARKETS } from '@/app/route-names'
import { ignoreTold } from '@/foundation/page/failures'
import { useRoutePush } from '@/foundation/page/navigation'
import { useMarketStore } from '../market-store'
import { tellOutcome } from '../tell-outcome'

async function conclude(isDone: boolean): Promise<boolean> {
  if (!tellOutcome(isDone, 'common.operationSuccess')) return false
  await useMarketStore().refreshTeamList().catch(ignoreTold)
  void useRoutePush({ name: TEAMMARKETS })
  return true
}

/** An owner names the phone number of the member who takes over. */
export async function leaveMarket(marketId: string, newOwner = ''): Promise<boolean> {
  try {
    return await conclude(await leaveTeamMarket({ marketId, newOwner }))
  } catch {
    // The market may no longer be as the page shows it, whatever the reason.
    void useMarketStore().refreshTeamList(marketId, true).catch(ignoreTold)
    return false
  }
}

export const dissolveMarket = async (marketId: string, typedName: string) =>
  conclude(await dissolveTeamMarket({ marketId, marketName: typedName }))
