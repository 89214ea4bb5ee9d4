import {
  acceptJoinTeam,
  getNotifyList,
  hasNotify,
  MessageState,
  rejectJoinTeam,
  setAllNotifyRead,
  setSelectedNotifyRead,
  type MarketNotification,
} from '@/api/console/notifications'
import { APPLICATIONMARKET } from '@/app/route-names'
import { t } from '@/foundation/i18n/i18n'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { getCurrentRoute } from '@/foundation/page/navigation'
import { useMarketStore } from '@/screens/market/market-store'
import { message } from '@/ui'
import { useIntervalFn } from '@vueuse/core'
import { uniqBy } from 'es-toolkit'
import { computed, ref, watch } from 'vue'

const PAGE_SIZE = 10
const BADGE_POLL_MS = 20_000

interface Pages {
  messages: MarketNotification[]
  /**
   * Ids of the messages that the user has just read or answered. They stay in the list of unread messages
   * until the user opens this list again.
   */
  settled: string[]
  loaded: number
  count: number
  isLoading: boolean
  hasFailed: boolean
}

const isUnread = ({ operateResult }: MarketNotification) => operateResult === MessageState.unread
const createEmptyPages = (): Pages => ({
  messages: [],
  settled: [],
  loaded: 0,
  count: 1,
  isLoading: false,
  hasFailed: false,
})

export function useMessageCenter() {
  const hasUnread = ref(false)
  const readType = ref<'noread' | 'all'>('all')
  /**
   * The loaded messages. This object is replaced when the user opens the panel. So a late response to an
   * earlier request only changes the old object, which is no longer displayed.
   */
  const pages = ref(createEmptyPages())

  const resetPages = () => void (pages.value = createEmptyPages())
  watch(readType, (type) => {
    if (type === 'all') resetPages()
    else pages.value.settled = []
  })

  const checkBadge = () => hasNotify().then((answer) => (hasUnread.value = answer), rethrowUnlessReported)
  useIntervalFn(() => void checkBadge(), BADGE_POLL_MS)

  /**
   * Loads the next page of messages. Resolves to whether a page was added. After a failure, the next call
   * requests the same page again.
   */
  async function loadMore(): Promise<boolean> {
    const list = pages.value
    if (list.isLoading || list.loaded >= list.count) return false
    list.isLoading = true
    const page = await getNotifyList({ pageNo: list.loaded + 1, pageSize: PAGE_SIZE }).catch(
      rethrowUnlessReported,
    )
    list.isLoading = false
    list.hasFailed = !page
    if (!page) return false
    // If a new message has arrived since the previous page was loaded, the last message of that page is also
    // the first one of this page. So remove duplicates.
    const messages = uniqBy([...list.messages, ...page.records], ({ id }) => id)
    Object.assign(list, { messages, loaded: list.loaded + 1, count: page.pages })
    return true
  }

  async function updateMessages(
    request: Promise<boolean>,
    items: MarketNotification[],
    state: number,
  ): Promise<void> {
    const list = pages.value
    if (await request) void message.success(t('common.operationSuccess'))
    for (const item of items) {
      item.operateResult = state
      list.settled.push(item.id)
    }
    void checkBadge()
  }

  async function joinTeam(item: MarketNotification): Promise<void> {
    await updateMessages(acceptJoinTeam(item.id), [item], MessageState.joined)
    if (getCurrentRoute().meta.resource !== APPLICATIONMARKET) return
    const { activeMarket, refreshTeamList } = useMarketStore()
    // Reload the list of team markets, because the user has just joined one. Keep the current market
    // selected, because the user may be looking at its robots.
    await refreshTeamList(activeMarket?.marketId)
  }

  return {
    hasUnread,
    readType,
    messages: computed(() =>
      pages.value.messages.filter(
        (item) => readType.value === 'all' || isUnread(item) || pages.value.settled.includes(item.id),
      ),
    ),
    isLoading: computed(() => pages.value.isLoading),
    hasFailed: computed(() => pages.value.hasFailed),
    isAtEnd: computed(() => pages.value.loaded >= pages.value.count),
    resetPages,
    loadMore,
    markRead: async (item: MarketNotification) => {
      if (isUnread(item)) await updateMessages(setSelectedNotifyRead(item.id), [item], MessageState.read)
    },
    allRead: () =>
      updateMessages(setAllNotifyRead(), pages.value.messages.filter(isUnread), MessageState.read),
    joinTeam,
    refuseTeam: (item: MarketNotification) =>
      updateMessages(rejectJoinTeam(item.id), [item], MessageState.refused),
  }
}
