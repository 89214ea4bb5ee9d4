import type { RouteLocationNamedRaw, Router, RouteRecordRaw } from 'vue-router'
import { refreshModal } from './refresh-modal'
import { watchWaysOut } from './ways-out'

let router: Router

/** The main page hands over its router, so that every room can navigate by name. */
export function navigateWith(pageRouter: Router): void {
  router = pageRouter
  watchWaysOut(router)
}

export const currentRoute = () => router.currentRoute.value

/** The route table, in its order. */
export const useRouteList = (): readonly RouteRecordRaw[] => router.options.routes

/** Done once the router has got there, or has been kept from it. */
export function useRouteBack(): Promise<void> {
  return new Promise((resolve) => {
    const stop = router.afterEach(() => {
      stop()
      resolve()
    })
    router.back()
  })
}

/**
 * Goes to a route, unless it is the current one; a screen whose code is gone offers to reload the page. Answers
 * whether the page is there.
 */
export async function useRoutePush(location: RouteLocationNamedRaw): Promise<boolean> {
  if (currentRoute().name === location.name) return true
  try {
    return !(await router.push(location))
  } catch (error) {
    if (/Failed to fetch dynamically|Unable to preload CSS/.test(String(error))) refreshModal()
    else console.error(error)
    return false
  }
}
