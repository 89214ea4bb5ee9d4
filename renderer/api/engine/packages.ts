import { language } from '@/foundation/i18n/i18n'
import { getBaseUrl } from '@/foundation/transport/env'
import { sseClient, type EventSourceMessage, type StreamOptions } from '@/foundation/transport/sse'
import type { Requirement } from '../console/requirements'
import { noTimeout, post } from '../request'

export const getPackageVersion = ({ robotId, packageName }: { robotId: string; packageName: string }) =>
  post<{ version: string }>(
    '/scheduler/package/version',
    { project_id: robotId, package: packageName },
    noTimeout,
  )

export const openPipInstall = (
  { robotId, packageName, packageVersion, mirror }: Requirement,
  onMessage: (event: EventSourceMessage) => void,
  onError: (error: unknown) => void,
  options: StreamOptions,
) =>
  sseClient.post(
    `${getBaseUrl()}/scheduler/pip/install`,
    { project_id: robotId, package: packageName, version: packageVersion, mirror },
    onMessage,
    onError,
    { ...options, headers: { 'Content-Type': 'application/json', 'Accept-Language': language.value } },
  )
