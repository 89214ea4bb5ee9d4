import type { ConsoleRequestGroup } from '../console-request-group'

export const requirementRequests: ConsoleRequestGroup = ({ post }, { state: { robots, requirements } }) => {
  post('/api/robot/require/list', (args) => {
    const robotId = robots.get(args.text('robotId')).id
    return requirements
      .where((requirement) => requirement.robotId === robotId)
      .map(({ id, packageName, packageVersion, mirror }) => ({ id, packageName, packageVersion, mirror }))
  })
  post('/api/robot/require/add', (args) => {
    const robotId = robots.get(args.text('robotId')).id
    const packageName = args.text('packageName')
    const known = requirements.find((row) => row.robotId === robotId && row.packageName === packageName)
    const details = {
      packageVersion: args.optionalText('packageVersion'),
      mirror: args.optionalText('mirror'),
    }
    // If the list already contains the package, the user has installed another version of it. So update the
    // package in the list instead of adding it a second time.
    if (known) requirements.change(known.id, details)
    else requirements.add({ robotId, packageName, ...details })
  })
  post('/api/robot/require/update', (args) => {
    requirements.change(args.text('id'), args.texts('packageVersion', 'mirror'))
  })
  post('/api/robot/require/delete', (args) => {
    const ids = args.textList('idList')
    requirements.removeWhere(({ id }) => ids.includes(id))
  })
}
