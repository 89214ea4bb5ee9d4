import { TEAMMARKETS } from '@/app/route-names'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { useRoutePush } from '@/foundation/page/navigation'
import { useMarketStore } from './market-store'

/**
 * Opens the page with the shared robots of a team market, and loads the list of markets again. Without an id,
 * the first market is displayed. Resolves to whether the page was opened.
 */
export async function openMarketPage(marketId?: string): Promise<boolean> {
  // Open the page before loading the list of markets. The user may still be on the page with applications for
  // permissions, and `refreshTeamList` doesn't activate any market there.
  const isOpen = await useRoutePush({ name: TEAMMARKETS, query: { marketId } })
  if (isOpen) void useMarketStore().refreshTeamList(marketId).catch(rethrowUnlessReported)
  return isOpen
}
