/*
 * Serves the executor: it lists the robots that can run, finds and installs newer versions,
 * removes robots and stores the user's parameter values. The list and the update check share
 * `updateStatusOf`, so both report updates alike. Searching for a newer version takes the whole
 * state, because markets lie outside the user's workspace.
 */
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Row } from '../../base/table'
import { createInvalidRequestError } from '../../http/arguments'
import { findNewerVersion } from '../../state/market-apps'
import { getVersionParameters, getRobotVersion } from '../../state/robot-versions'
import { getRunnableRobots } from '../../state/robots'
import { INPUT } from '../../state/rows/parameter'
import { LOCAL_SOURCE, type Robot } from '../../state/rows/robot'
import { copyVersionToRobot } from '../../state/copy-version-to-robot'
import type { ConsoleRequestGroup } from '../console-request-group'
import { getRobotDeletionWarning, removeRobotFromTasks } from './robot-deletion'
import { searchAndSortRobots } from './search-and-sort-robots'

export const executeRobotRequests: ConsoleRequestGroup = ({ get, post }, { state, wholeState }) => {
  const { robots, userValues } = state

  const updateStatusOf = (robot: Row<Robot>) => ({
    robotId: robot.id,
    appId: robot.origin?.appId,
    updateStatus: findNewerVersion(wholeState, robot) ? 1 : 0,
  })

  post('/api/robot/robot-execute/execute-list', (args) => {
    // Tests for presence, so even an empty `dataSource` is refused.
    if (args.value('dataSource') !== undefined) {
      throw createInvalidRequestError('The executor lists robots of every source.')
    }
    return searchAndSortRobots(getRunnableRobots(state), args, (robot) => ({
      ...updateStatusOf(robot),
      resourceId: robot.id,
      robotName: robot.name,
      updateTime: robot.updateTime,
      version: robot.enabledVersion,
      sourceName: robot.origin?.sourceName ?? LOCAL_SOURCE,
    }))
  })
  post('/api/robot/robot-execute/execute-update-check', (args) => {
    // The ids arrive as one text, such as "a,b". Ids without a robot are left out, so the answer
    // can be shorter than the request.
    const robotIds = args.text('robotIdListStr').split(',')
    return robots.where(({ id }) => robotIds.includes(id)).map(updateStatusOf)
  })
  post('/api/robot/robot-execute/update/pull', (args) => {
    const robot = robots.get(args.text('robotId'))
    // Searches again instead of relying on an earlier update check, whose result may be outdated.
    const update = findNewerVersion(wholeState, robot)
    if (!update) throw new Failure(t('已是最新版本', 'There is no newer version'))
    copyVersionToRobot(wholeState, robot.id, update)
  })

  get('/api/robot/robot-execute/delete-robot-res', (args) => getRobotDeletionWarning(state, 'execute', args))
  post('/api/robot/robot-execute/delete-robot', (args) => {
    const { id, origin } = robots.get(args.text('robotId'))
    if (!origin) {
      throw new Failure(t('本地应用请在设计器中删除', 'Delete your own applications in the designer'))
    }
    removeRobotFromTasks(state, id, args)
    // A market robot can be in both lists. It then leaves only the executor and keeps its row for
    // the designer. Its tasks have lost it in either case.
    if (origin.lists.includes('design')) robots.change(id, { origin: { ...origin, lists: ['design'] } })
    else robots.remove(id)
  })

  // Store only the values that differ from the defaults. For all other parameters, the robot then uses the
  // defaults of its newest version, even if they have changed.
  post('/api/robot/param/saveUserParam', (args) => {
    const version = getRobotVersion(state, args.text('robotId'))
    const inputs = getVersionParameters(version).filter(({ varDirection }) => varDirection === INPUT)
    // If the default of an input is "5", a sent "5" is dropped and a "7" is kept. Names that
    // aren't inputs of this version are dropped too.
    const values = args
      .records('paramList')
      .map((entry) => ({ varName: entry.text('varName'), varValue: entry.optionalText('varValue') }))
      .filter(({ varName, varValue }) =>
        inputs.some((input) => input.varName === varName && input.varValue !== varValue),
      )
    // The new list takes the place of the stored one, so an empty list returns all parameters to
    // their defaults.
    userValues.put({ id: version.robotId, values })
  })
}
