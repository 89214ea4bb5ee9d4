import { watch } from 'vue'
import { useUserStore } from './user-store'

/** Calls `reload` when the user has entered another workspace, but not after signing out. */
export function onWorkspaceChange(reload: () => unknown): void {
  const user = useUserStore()
  watch(
    () => user.currentTenant?.id,
    (id) => id && reload(),
  )
}
