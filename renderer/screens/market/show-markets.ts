import { TEAMMARKETS } from '@/app/route-names'
import { ignoreTold } from '@/foundation/page/failures'
import { useRoutePush } from '@/foundation/page/navigation'
import { useMarketStore } from './market-store'

/** Goes to the apps of the market named, else of the first, with a fresh list of markets. Answers whether they show. */
export async function showMarkets(marketId?: string): Promise<boolean> {
  // First: on the page of applications a refresh selects nothing.
  const isThere = await useRoutePush({ name: TEAMMARKETS, query: { marketId } })
  if (isThere) void useMarketStore().refreshTeamList(marketId).catch(ignoreTold)
  return isThere
}
