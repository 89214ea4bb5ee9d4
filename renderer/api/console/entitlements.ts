import { get } from '../request'

/** The modules of the current workspace; a flag grants with any value that counts as true. */
type UserEntitlement = Partial<
  Record<
    'moduleDesigner' | 'moduleExecutor' | 'moduleConsole' | 'moduleMarket',
    boolean | number | string | null
  >
>

export const getEntitlement = () => get<UserEntitlement>('/api/rpa-auth/user/entitlement')
