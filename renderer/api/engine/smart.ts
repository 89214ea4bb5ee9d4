import type { SmartMeta } from '../console/smart'
import { post } from '../request'

export const smartCodeToMeta = (source: { code: string }) =>
  post<SmartMeta | null>('/scheduler/smart/code-to-meta', source)
