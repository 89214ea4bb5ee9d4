import { TEAMMARKETS } from '@/app/route-names'
import { useRoutePush } from '@/foundation/page/navigation'
import { noop } from 'es-toolkit'
import { useMarketStore } from './market-store'

/** Goes to the apps of the market named, else of the first, with a fresh list of markets. */
export async function showMarkets(marketId?: string): Promise<void> {
  // First: on the page of applications a refresh selects nothing.
  await useRoutePush({ name: TEAMMARKETS, query: { marketId } })
  await useMarketStore().refreshTeamList(marketId).catch(noop)
}
