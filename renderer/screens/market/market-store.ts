import { useUserStore } from '@/account/user-store'
import { getTeamMarketList, type TeamMarket } from '@/api/console/market-teams'
import { APPLICATION } from '@/app/route-names'
import { createQuestions } from '@/foundation/helpers/questions'
import { currentRoute } from '@/foundation/page/navigation'
import { defineStore } from 'pinia'
import { ref, shallowRef, watch } from 'vue'

/** The user's team markets, and the one that the market pages show. */
export const useMarketStore = defineStore('market', () => {
  const markets = shallowRef<TeamMarket[]>([])
  const activeMarket = shallowRef<TeamMarket | null>(null)
  /** Until then, nobody knows whether the user has a market. */
  const hasLoaded = ref(false)
  const isLoading = ref(false)
  const newQuestion = createQuestions()
  const newChoice = createQuestions()

  const findMarket = (id?: string) => markets.value.find(({ marketId }) => marketId === id)

  /** Takes an id of the list, or a record that is newer than the list's. */
  function setCurrentMarketItem(item: string | TeamMarket): void {
    newChoice()
    activeMarket.value = typeof item === 'string' ? (findMarket(item) ?? null) : item
  }

  /** Loads the list and selects the market named, else the first; or the active one again. A newer choice stays. */
  async function refreshTeamList(marketId = '', keepCurrent = false): Promise<void> {
    const isNewest = newQuestion()
    const isUnchosen = newChoice()
    isLoading.value = true
    const answer = await getTeamMarketList().finally(() => {
      if (isNewest()) isLoading.value = false
    })
    if (!isNewest()) return
    markets.value = answer
    hasLoaded.value = true
    if (currentRoute().name === APPLICATION) activeMarket.value = null
    else if (keepCurrent) setCurrentMarketItem(activeMarket.value?.marketId ?? '')
    else {
      const wanted = isUnchosen() ? marketId : activeMarket.value?.marketId
      activeMarket.value = findMarket(wanted) ?? answer[0] ?? null
    }
  }

  function reset(): void {
    // An answer under way belongs to the workspace before.
    newQuestion()
    markets.value = []
    activeMarket.value = null
    hasLoaded.value = false
    isLoading.value = false
  }

  // At once: whatever shows the markets of the new workspace loads them after that.
  const user = useUserStore()
  watch(
    () => user.currentTenant?.id,
    (_id, former) => former && reset(),
    { flush: 'sync' },
  )

  return { markets, activeMarket, hasLoaded, isLoading, setCurrentMarketItem, refreshTeamList, reset }
})
