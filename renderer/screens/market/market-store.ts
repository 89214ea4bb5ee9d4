import { useUserStore } from '@/account/user-store'
import { getTeamMarketList, type TeamMarket } from '@/api/console/market-teams'
import { APPLICATION } from '@/app/route-names'
import { createLatestRequestCheck } from '@/foundation/helpers/latest-request-check'
import { getCurrentRoute } from '@/foundation/page/navigation'
import { defineStore } from 'pinia'
import { ref, shallowRef, watch } from 'vue'

/** The team markets of the user, and the active market, which the market pages display. */
export const useMarketStore = defineStore('market', () => {
  const markets = shallowRef<TeamMarket[]>([])
  const activeMarket = shallowRef<TeamMarket | null>(null)
  /**
   * Whether the list of markets has been loaded. Before that, an empty list doesn't mean that the user has no
   * market.
   */
  const hasLoaded = ref(false)
  const isLoading = ref(false)
  const startRequest = createLatestRequestCheck()
  const startChoice = createLatestRequestCheck()

  const findMarket = (id?: string) => markets.value.find(({ marketId }) => marketId === id)

  /**
   * Activates a market. The parameter is either an id from the list, or a market object that is newer than
   * the one in the list.
   */
  function setCurrentMarketItem(item: string | TeamMarket): void {
    startChoice()
    activeMarket.value = typeof item === 'string' ? (findMarket(item) ?? null) : item
  }

  /**
   * Loads the list of markets again. Then activates the market with the given id, or the first market if this
   * id doesn't exist. With `keepCurrent`, the active market stays active. The same is true if the user has
   * chosen a market during the request.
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
    // A pending response belongs to the previous workspace. `startRequest` marks this response as outdated,
    // so that it is ignored.
    startRequest()
    markets.value = []
    activeMarket.value = null
    hasLoaded.value = false
    isLoading.value = false
  }

  // The watcher must run synchronously. Components that display markets load the new ones when the workspace
  // changes, so the old ones have to be removed before that.
  const user = useUserStore()
  watch(
    () => user.currentTenant?.id,
    (_id, former) => former && reset(),
    { flush: 'sync' },
  )

  return { markets, activeMarket, hasLoaded, isLoading, setCurrentMarketItem, refreshTeamList, reset }
})
