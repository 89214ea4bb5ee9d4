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
import { ignoreTold } from '@/foundation/page/failures'
import { currentRoute } from '@/foundation/page/navigation'
import { useMarketStore } from '@/screens/market/market-store'
import { message } from '@/ui'
import { useIntervalFn } from '@vueuse/core'
import { uniqBy } from 'es-toolkit'
import { computed, ref, watch } from 'vue'

const PAGE_SIZE = 10
const BADGE_POLL_MS = 20_000

interface Pages {
  messages: MarketNotification[]
  /** Ids of those that were dealt with here, and stay among the unread until the list is chosen again. */
  settled: string[]
  loaded: number
  count: number
  isLoading: boolean
  hasFailed: boolean
}

const isUnread = ({ operateResult }: MarketNotification) => operateResult === MessageState.unread
const noPages = (): Pages => ({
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
  /** Replaced at every opening, so that a late answer goes into a list that nobody sees. */
  const pages = ref(noPages())

  const forgetPages = () => void (pages.value = noPages())
  watch(readType, (type) => {
    if (type === 'all') forgetPages()
    else pages.value.settled = []
  })

  const checkBadge = () => hasNotify().then((answer) => (hasUnread.value = answer), ignoreTold)
  useIntervalFn(() => void checkBadge(), BADGE_POLL_MS)

  /** Answers whether a page was added. After a failure, the next call asks for the same page again. */
  async function loadMore(): Promise<boolean> {
    const list = pages.value
    if (list.isLoading || list.loaded >= list.count) return false
    list.isLoading = true
    const page = await getNotifyList({ pageNo: list.loaded + 1, pageSize: PAGE_SIZE }).catch(ignoreTold)
    list.isLoading = false
    list.hasFailed = !page
    if (!page) return false
    // A new message pushes the last one of a page onto the next.
    const messages = uniqBy([...list.messages, ...page.records], ({ id }) => id)
    Object.assign(list, { messages, loaded: list.loaded + 1, count: page.pages })
    return true
  }

  async function settle(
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
    await settle(acceptJoinTeam(item.id), [item], MessageState.joined)
    if (currentRoute().meta.resource !== APPLICATIONMARKET) return
    const { activeMarket, refreshTeamList } = useMarketStore()
    // The user may be at work in that one.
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
    forgetPages,
    loadMore,
    markRead: async (item: MarketNotification) => {
      if (isUnread(item)) await settle(setSelectedNotifyRead(item.id), [item], MessageState.read)
    },
    allRead: () => settle(setAllNotifyRead(), pages.value.messages.filter(isUnread), MessageState.read),
    joinTeam,
    refuseTeam: (item: MarketNotification) => settle(rejectJoinTeam(item.id), [item], MessageState.refused),
  }
}
