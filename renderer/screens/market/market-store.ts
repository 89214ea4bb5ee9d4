import { useUserStore } from '@/account/user-store'
import { getTeamMarketList, type TeamMarket } from '@/api/console/market-teams'
import { APPLICATION } from '@/app/route-names'
import { createLatestRequestCheck } from '@/foundation/helpers/latest-request-check'
import { getCurrentRoute } from '@/foundation/page/navigation'
import { defineStore } from 'pinia'
import { ref, shallowRef, watch } from 'vue'

/**
 * Stores the team markets of the user, in which teams share robots. `activeMarket` is the market that the
 * user has opened.
 */
export const useMarketStore = defineStore('market', () => {
  const markets = shallowRef<TeamMarket[]>([])
  const activeMarket = shallowRef<TeamMarket | null>(null)
  /**
   * Whether the list of team markets has been loaded. Before that, an empty list doesn't mean that the user
   * has no market.
   */
  const hasLoaded = ref(false)
  const isLoading = ref(false)
  const startRequest = createLatestRequestCheck()
  const startChoice = createLatestRequestCheck()

  const findMarket = (id?: string) => markets.value.find(({ marketId }) => marketId === id)

  /**
   * Activates a team market. `item` is either the id of a market in the loaded list, or a market object with
   * newer data than the list.
   */
  function setCurrentMarketItem(item: string | TeamMarket): void {
    startChoice()
    activeMarket.value = typeof item === 'string' ? (findMarket(item) ?? null) : item
  }

  /**
   * Loads the list of team markets again. Then activates the market with the id `marketId`, or the first
   * market if there is none with this id. The active market stays active if `keepCurrent` is true, or if the
   * user has chosen it while the list was loading. On the page "My Requests", no market is activated.
   */
  async function refreshTeamList(marketId = '', keepCurrent = false): Promise<void> {
    const isNewest = startRequest()
    const isNewestChoice = startChoice()
    isLoading.value = true
    const loadedMarkets = await getTeamMarketList().finally(() => {
      if (isNewest()) isLoading.value = false
    })
    if (!isNewest()) return
    markets.value = loadedMarkets
    hasLoaded.value = true
    if (getCurrentRoute().name === APPLICATION) activeMarket.value = null
    else if (keepCurrent) setCurrentMarketItem(activeMarket.value?.marketId ?? '')
    else {
      const wantedId = isNewestChoice() ? marketId : activeMarket.value?.marketId
      activeMarket.value = findMarket(wantedId) ?? loadedMarkets[0] ?? null
    }
  }

  function reset(): void {
    // This call makes `refreshTeamList` ignore the response to a pending request, because that response
    // belongs to the previous workspace.
    startRequest()
    markets.value = []
    activeMarket.value = null
    hasLoaded.value = false
    isLoading.value = false
  }

  // When the user switches to another workspace, remove the old markets at once (`flush: 'sync'`). Otherwise,
  // they could be removed after other components have started to load the new markets.
  const user = useUserStore()
  watch(
    () => user.currentTenant?.id,
    (_id, former) => former && reset(),
    { flush: 'sync' },
  )

  return { markets, activeMarket, hasLoaded, isLoading, setCurrentMarketItem, refreshTeamList, reset }
})
