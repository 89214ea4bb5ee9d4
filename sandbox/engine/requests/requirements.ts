/*
 * Keeps the list of Python packages that each robot requires, and looks up which version a robot
 * has installed. These are two separate tables: the list, add, update and delete requests work on
 * `requirements`, while the version request only reads `installedPackages`. Within a robot, adding
 * identifies a requirement by its package name, whereas updating and deleting go by the row's id.
 */
import type { RequestFamily } from '../service'

/** A Python package that a robot needs. */
export interface Requirement {
  robotId: string
  packageName: string
  packageVersion: string
  mirror: string
}

/** A Python package in a robot's environment on this machine. */
export interface InstalledPackage {
  robotId: string
  name: string
  version: string
}

export const requirementRequests: RequestFamily = ({ post }, { state }) => {
  const { robots, requirements, installedPackages } = state

  post('/api/robot/require/list', (args) => {
    const robotId = args.text('robotId')
    return requirements
      .where((requirement) => requirement.robotId === robotId)
      .map(({ id, packageName, packageVersion, mirror }) => ({ id, packageName, packageVersion, mirror }))
  })
  post('/api/robot/require/add', (args) => {
    const robotId = robots.get(args.text('robotId')).id
    const packageName = args.text('packageName')
    // Both parts have to match, as two robots may require the same package in different versions.
    const known = requirements.find((row) => row.robotId === robotId && row.packageName === packageName)
    const details = { packageVersion: args.optional('packageVersion'), mirror: args.optional('mirror') }
    // Installing a package once more brings another version of it, not a second package.
    if (known) requirements.change(known.id, details)
    else requirements.add({ robotId, packageName, ...details })
  })
  post('/api/robot/require/update', (args) => {
    requirements.change(args.text('id'), args.texts('packageVersion', 'mirror'))
  })
  post('/api/robot/require/delete', (args) => {
    // Row ids are strings and `includes` compares strictly, so an id sent as the number 7 would
    // not match '7'.
    const ids = args.list('idList').map(String)
    requirements.removeWhere(({ id }) => ids.includes(id))
  })

  post('/scheduler/package/version', (args) => {
    const robotId = args.text('project_id')
    const name = args.text('package')
    const installed = installedPackages.find((row) => row.robotId === robotId && row.name === name)
    // An empty version tells the caller that the package is not installed for this robot.
    return { version: installed?.version ?? '' }
  })
}
