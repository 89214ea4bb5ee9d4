/*
 * Looks up which version of a package the state records for a robot; an unknown package gives an
 * empty version, not an error.
 */
import type { LocalFamily } from '../family'

export const installedPackageRequests: LocalFamily = ({ post }, { state: { installedPackages } }) => {
  post('/scheduler/package/version', (args) => {
    const robotId = args.text('project_id')
    const name = args.text('package')
    const installed = installedPackages.find((row) => row.robotId === robotId && row.name === name)
    return { version: installed?.version ?? '' }
  })
}
