import { dissolveTeamMarket, leaveTeamMarket } from '@/api/console/market-teams'
import { TEAMMARKETS } from '@/app/route-names'
import { ignoreTold } from '@/foundation/page/failures'
import { useRoutePush } from '@/foundation/page/navigation'
import { useMarketStore } from '../market-store'
import { refusalOf } from '../refusal'
import { tellOutcome } from '../tell-outcome'

/** How the service says that the page no longer shows the market as it is. */
const OUTDATED = '刷新页面'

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
  } catch (failure) {
    if (refusalOf(failure).text.includes(OUTDATED)) {
      await useMarketStore().refreshTeamList(marketId, true).catch(ignoreTold)
    }
    return false
  }
}

export const dissolveMarket = async (marketId: string, typedName: string) =>
  conclude(await dissolveTeamMarket({ marketId, marketName: typedName }))
