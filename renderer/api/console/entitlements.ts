import { get } from '../request'

/**
 * The parts of the client that the user may use in the current workspace, such as the Designer page. Any
 * truthy value means that the part is allowed.
 */
type UserEntitlement = Partial<
  Record<
    'moduleDesigner' | 'moduleExecutor' | 'moduleConsole' | 'moduleMarket',
    boolean | number | string | null
  >
>

export const getUserEntitlements = (): Promise<UserEntitlement> =>
  get<UserEntitlement>('/api/rpa-auth/user/entitlement')
