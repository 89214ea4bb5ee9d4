import { showTestPage } from '@/account/test-page'
import type { TeamMarket } from '@/api/console/market-teams'
import { TEAMMARKETS } from '@/app/route-names'
import { setRouter } from '@/foundation/page/navigation'
import { h, type Component } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { useMarketStore } from './market-store'

export const MARKETS = '/api/robot/market-team/get-list'

export const testMarket = (marketId: string, more: Partial<TeamMarket> = {}): TeamMarket => ({
  marketId,
  marketName: `Market ${marketId}`,
  marketDescribe: 'Old text',
  userName: 'Ann',
  createTime: '',
  userType: 'owner',
  marketType: 'team',
  ...more,
})

/**
 * Renders a component in a test as if a team market were open. `answers` contains the responses of the fake
 * server. The returned function lists the requests to a path.
 */
export async function showMarketPage(component: Component, answers: Record<string, unknown>) {
  const routes = [{ path: '/', name: TEAMMARKETS, component: RouterView }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push('/')
  setRouter(router)
  const sent = await showTestPage(answers, () => h('div', { class: 'flex h-[700px] flex-col' }, h(component)))
  await useMarketStore().refreshTeamList()
  return sent
}
