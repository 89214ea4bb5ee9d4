import { storage } from '@/foundation/platform/storage'

/** Keeps the workspace last entered, which the next start returns to. */
export const saveTenantId = (id: string) => storage.set('tenantId', id)
export const getTenantId = () => storage.get('tenantId')
