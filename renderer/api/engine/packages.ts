import { noTimeout, post } from '../request'

export const getPackageVersion = ({ robotId, packageName }: { robotId: string; packageName: string }) =>
  post<{ version: string }>(
    '/scheduler/package/version',
    { project_id: robotId, package: packageName },
    noTimeout,
  )
