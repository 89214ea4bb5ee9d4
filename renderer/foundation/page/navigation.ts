import type { RouteLocationNamedRaw, Router, RouteRecordRaw } from 'vue-router'
import { refreshModal } from './refresh-modal'
import { checkUnsavedWorkOnExit } from './exits'

let router: Router

/**
 * Sets the router that the functions below use. Called when the page of the main window starts. All other
 * code can then open routes without importing the router.
 */
export function setRouter(pageRouter: Router): void {
  router = pageRouter
  checkUnsavedWorkOnExit(router)
}

export const getCurrentRoute = () => router.currentRoute.value

/**
 * Returns all routes of the main window. Despite its name, this function can be called anywhere, not only in
 * the setup of a Vue component.
 */
export const useRouteList = (): readonly RouteRecordRaw[] => router.options.routes

/**
 * Goes one step back in the browser's history. Resolves when this has ended, even if the user has stayed at
 * the current route. Despite its name, this function can be called anywhere, not only in the setup of a Vue
 * component.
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
 * Opens a route, unless it is already open. Resolves to whether the navigation has succeeded. It also
 * succeeds if the user lacks the permission for this route, and another one is opened instead. If the code
 * for this route can't be loaded, for instance after an update, a dialog offers to reload the page.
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
