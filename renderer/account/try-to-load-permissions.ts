import { t } from '@/foundation/i18n/i18n'
import { confirm, globalLoading } from '@/ui'
import { usePermissionStore } from './permission-store'

/**
 * Time in milliseconds until the loading overlay appears. If the permissions are loaded earlier, the overlay
 * doesn't appear at all.
 */
const OVERLAY_DELAY = 300

async function waitWithOverlay(work: Promise<void>): Promise<void> {
  let isShown = false
  const timer = setTimeout(() => {
    isShown = true
    globalLoading.open()
  }, OVERLAY_DELAY)
  await work
  clearTimeout(timer)
  if (isShown) globalLoading.close(true)
}

let pendingAnswer: Promise<boolean> | undefined

/**
 * Asks the user whether to load the permissions again, because the server hasn't responded. If this dialog is
 * already open, returns the promise of the open dialog.
 */
function askToRetry(): Promise<boolean> {
  pendingAnswer ??= confirm({
    title: t('networkError'),
    okText: t('updater.retry'),
    cancelText: t('login'),
  }).finally(() => (pendingAnswer = undefined))
  return pendingAnswer
}

/**
 * Waits until the permissions for the current workspace are loaded. If the server doesn't respond, the user
 * can try again or return to the sign-in page. Resolves to false if the user returns to the sign-in page.
 */
export async function tryToLoadPermissions(): Promise<boolean> {
  const permissions = usePermissionStore()
  while (!permissions.fetched) {
    await waitWithOverlay(permissions.initPermission())
    if (permissions.fetched || (await askToRetry())) continue
    // With the parameter `code`, the sign-in page displays its form. Without it, the sign-in page would
    // continue the existing session, and open this page again at once.
    location.href = '/boot.html?code=manual'
    return false
  }
  return true
}
