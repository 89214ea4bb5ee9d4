import { watch } from 'vue'
import { useUserStore } from './user-store'

/** For what shows the rows of a workspace. Signing out is no change. */
export function onWorkspaceChange(reload: () => unknown): void {
  const user = useUserStore()
  watch(
    () => user.currentTenant?.id,
    (id) => id && reload(),
  )
}
