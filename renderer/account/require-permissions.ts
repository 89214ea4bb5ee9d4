import { t } from '@/foundation/i18n/i18n'
import { confirm, globalLoading } from '@/ui'
import { usePermissionStore } from './permission-store'

/** A quick answer needs no overlay. */
const OVERLAY_DELAY = 300

async function behindOverlay(work: Promise<void>): Promise<void> {
  let isShown = false
  const timer = setTimeout(() => {
    isShown = true
    globalLoading.open()
  }, OVERLAY_DELAY)
  await work
  clearTimeout(timer)
  if (isShown) globalLoading.close(true)
}

let question: Promise<boolean> | undefined

/** The console could not be asked: that is no refusal, so the user may ask again. One dialog for all who wait. */
function askToRetry(): Promise<boolean> {
  question ??= confirm({
    title: t('networkError'),
    okText: t('updater.retry'),
    cancelText: t('login'),
  }).finally(() => (question = undefined))
  return question
}

/** Goes on until the workspace's modules are known; false when the user leaves for the sign-in instead. */
export async function requirePermissions(): Promise<boolean> {
  const permissions = usePermissionStore()
  while (!permissions.fetched) {
    await behindOverlay(permissions.initPermission())
    if (permissions.fetched || (await askToRetry())) continue
    // With any code, the sign-in doesn't take up the session and lead back here.
    location.href = '/boot.html?code=manual'
    return false
  }
  return true
}
