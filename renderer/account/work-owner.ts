import { getTenantId } from './auth/stored-tenant'
import { useUserStore } from './user-store'

/** Unsaved work belongs to the account that is signed in, and to the workspace entered. */
export const workOwner = {
  id(): string | undefined {
    const account = useUserStore().currentUserInfo
    return account && JSON.stringify([account.loginName, account.phone, getTenantId()])
  },
  find: () => useUserStore().getUserInfo(),
}
