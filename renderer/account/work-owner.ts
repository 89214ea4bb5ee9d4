import { getTenantId } from './auth/stored-tenant'
import { useUserStore } from './user-store'

/**
 * Identifies the owner of unsaved work. Work belongs to the combination of the signed-in account and the
 * current workspace.
 */
export const workOwner = {
  id(): string | undefined {
    const account = useUserStore().currentUserInfo
    return account && JSON.stringify([account.loginName, account.phone, getTenantId()])
  },
  find: () => useUserStore().getUserInfo(),
}
