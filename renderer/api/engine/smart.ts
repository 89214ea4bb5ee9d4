import type { RequestOptions } from '@/foundation/transport/envelope'
import type { SmartMeta } from '../console/smart'
import { post } from '../request'

export const smartCodeToMeta = (source: { code: string }, options?: RequestOptions) =>
  post<SmartMeta | null>('/scheduler/smart/code-to-meta', source, options)
