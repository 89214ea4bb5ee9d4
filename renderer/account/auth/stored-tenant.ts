import { storage } from '@/foundation/platform/storage'

export const TENANT_KEY = 'tenantId'
const DOUBT_KEY = 'tenantInDoubt'

/**
 * The id of the workspace to which the client has tried to switch, if the server hasn't responded. The user
 * may be in this workspace or still in the previous one.
 */
export const unconfirmedTenant = {
  get: () => storage.get(DOUBT_KEY, 'sessionStorage'),
  set: (id: string) => storage.set(DOUBT_KEY, id, 'sessionStorage'),
  clear: () => storage.remove(DOUBT_KEY, 'sessionStorage'),
}

/**
 * Stores the id of the workspace that the user has entered. The client opens this workspace again at the next
 * start.
 */
export function saveTenantId(id: string): void {
  storage.set(TENANT_KEY, id)
  unconfirmedTenant.clear()
}

export const getTenantId = () => storage.get(TENANT_KEY)
