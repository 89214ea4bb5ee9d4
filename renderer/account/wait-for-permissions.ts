import { t } from '@/foundation/i18n/i18n'
import { confirm, globalLoading } from '@/ui'
import { usePermissionStore } from './permission-store'

/**
 * Time in milliseconds until the loading overlay appears. If the response arrives earlier, the overlay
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
 * Asks the user whether to load the permissions again, because the console hasn't responded. All callers
 * share one dialog.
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
 * Waits until the permissions of the workspace are loaded. After a failure, the user can try again or return
 * to the sign-in page. Resolves to false if the user returns to the sign-in page.
 */
export async function waitForPermissions(): Promise<boolean> {
  const permissions = usePermissionStore()
  while (!permissions.fetched) {
    await waitWithOverlay(permissions.initPermission())
    if (permissions.fetched || (await askToRetry())) continue
    // The parameter `code` prevents the sign-in page from continuing the session automatically. The user
    // would otherwise come back here at once.
    location.href = '/boot.html?code=manual'
    return false
  }
  return true
}
