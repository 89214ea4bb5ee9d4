import { storage } from '@/foundation/platform/storage'

export const TENANT_KEY = 'tenantId'
const DOUBT_KEY = 'tenantInDoubt'

/** The workspace of a switch that went unanswered: the session may be there, or in the one before. */
export const tenantInDoubt = {
  get: () => storage.get(DOUBT_KEY, 'sessionStorage'),
  set: (id: string) => storage.set(DOUBT_KEY, id, 'sessionStorage'),
  clear: () => storage.remove(DOUBT_KEY, 'sessionStorage'),
}

/** Keeps the workspace that the session is known to be in, which the next start returns to. */
export function saveTenantId(id: string): void {
  storage.set(TENANT_KEY, id)
  tenantInDoubt.clear()
}

export const getTenantId = () => storage.get(TENANT_KEY)
