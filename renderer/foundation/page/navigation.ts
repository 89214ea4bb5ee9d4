import { onScopeDispose } from 'vue'
import type { RouteLocationNamedRaw, Router, RouteRecordRaw } from 'vue-router'
import { refreshModal } from './refresh-modal'

let router: Router
const holds = new Set<() => boolean>()

/** The main page hands over its router, so that every room can navigate by name. */
export function navigateWith(pageRouter: Router): void {
  router = pageRouter
  // What only changes the query shows the same screen.
  router.beforeEach((to, from) => to.path === from.path || ![...holds].some((isHeld) => isHeld()))
}

/** No way leads to another screen while the answer is true, for as long as the caller's scope lives. */
export function holdScreen(isHeld: () => boolean): void {
  holds.add(isHeld)
  onScopeDispose(() => holds.delete(isHeld))
}

export const currentRoute = () => router.currentRoute.value

/** The route table, in its order. */
export const useRouteList = (): readonly RouteRecordRaw[] => router.options.routes

export const useRouteBack = () => router.back()

/**
 * Goes to a route, unless it is the current one; a screen whose code is gone offers to reload the page. Answers
 * whether the page is there.
 */
export async function useRoutePush(location: RouteLocationNamedRaw): Promise<boolean> {
  if (currentRoute().name === location.name) return true
  try {
    return !(await router.push(location))
  } catch (error) {
    if (String(error).includes('Failed to fetch dynamically')) refreshModal()
    else console.error(error)
    return false
  }
}
