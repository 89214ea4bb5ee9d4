import type { RouteLocationNamedRaw, Router, RouteRecordRaw } from 'vue-router'
import { refreshModal } from './refresh-modal'
import { guardExits } from './exits'

let router: Router

/**
 * Sets the router that the functions below use. The main page calls this when it starts, so that all other
 * code can navigate without importing the router.
 */
export function setRouter(pageRouter: Router): void {
  router = pageRouter
  guardExits(router)
}

export const getCurrentRoute = () => router.currentRoute.value

/** Returns all routes, in the order of the route table. Not a composable. */
export const useRouteList = (): readonly RouteRecordRaw[] => router.options.routes

/**
 * Goes one step back in the history. Resolves when the navigation has ended, even if it was cancelled. Not a
 * composable.
 */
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
 * Opens a route, unless it is already open. Resolves to whether the route is open now. If the code of the
 * screen no longer exists on the server, for instance after an update, a dialog offers to reload the page.
 * Not a composable.
 */
export async function useRoutePush(location: RouteLocationNamedRaw): Promise<boolean> {
  if (getCurrentRoute().name === location.name) return true
  try {
    return !(await router.push(location))
  } catch (error) {
    if (/Failed to fetch dynamically|Unable to preload CSS/.test(String(error))) refreshModal()
    else console.error(error)
    return false
  }
}
