import { dissolveTeamMarket, leaveTeamMarket } from '@/api/console/market-teams'
import { TEAMMARKETS } from '@/app/route-names'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { useRoutePush } from '@/foundation/page/navigation'
import { useMarketStore } from '../market-store'
import { showAndReturnResult } from '../show-and-return-result'

async function finishLeaving(isDone: boolean): Promise<boolean> {
  if (!showAndReturnResult(isDone, 'common.operationSuccess')) return false
  await useMarketStore().refreshTeamList().catch(rethrowUnlessReported)
  void useRoutePush({ name: TEAMMARKETS })
  return true
}

/**
 * Removes the signed-in user from a team market. If the user is the owner, `newOwnerPhone` is the phone
 * number of the member who becomes the new owner. Resolves to whether the user has left the market.
 */
export async function leaveMarket(marketId: string, newOwnerPhone = ''): Promise<boolean> {
  try {
    return await finishLeaving(await leaveTeamMarket({ marketId, newOwner: newOwnerPhone }))
  } catch {
    // The request may have failed because the market was changed or deleted. Load the list of markets again
    // to display the current state.
    void useMarketStore().refreshTeamList(marketId, true).catch(rethrowUnlessReported)
    return false
  }
}

export const dissolveMarket = async (marketId: string, typedMarketName: string): Promise<boolean> =>
  finishLeaving(await dissolveTeamMarket({ marketId, marketName: typedMarketName }))
