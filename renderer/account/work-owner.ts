import { getTenantId } from './auth/stored-tenant'
import { useUserStore } from './user-store'

/**
 * Identifies to whom unsaved input belongs: to the signed-in account in the current workspace. After the
 * session has expired, the input is only restored for the same account and workspace.
 */
export const workOwner = {
  id(): string | undefined {
    const account = useUserStore().currentUserInfo
    return account && JSON.stringify([account.loginName, account.phone, getTenantId()])
  },
  find: () => useUserStore().getUserInfo(),
}
