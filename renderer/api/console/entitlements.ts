import { get } from '../request'

/**
 * The modules of the client that the user may use in the current workspace. Any truthy value means that the
 * module is allowed.
 */
type UserEntitlement = Partial<
  Record<
    'moduleDesigner' | 'moduleExecutor' | 'moduleConsole' | 'moduleMarket',
    boolean | number | string | null
  >
>

export const getAllowedModules = () => get<UserEntitlement>('/api/rpa-auth/user/entitlement')
