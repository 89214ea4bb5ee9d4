import { watch } from 'vue'
import { useUserStore } from './user-store'

/**
 * Calls `reload` when the user has switched to another workspace, and when the page has loaded the current
 * workspace. Doesn't call it when the user signs out.
 */
export function onWorkspaceChange(reload: () => unknown): void {
  const user = useUserStore()
  watch(
    () => user.currentTenant?.id,
    (id) => id && reload(),
  )
}
