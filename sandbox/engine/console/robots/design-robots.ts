/*
 * Manages the robots in the designer: it lists, names, creates, renames, copies and deletes them.
 * Creating and copying both get a checked name and a new id from `newRobot` before a row is added.
 * Deleting takes two requests: the first returns a warning with the affected tasks, and the second
 * must carry the ids of those tasks. All rows are read and written in the state of the user's
 * workspace.
 */
import { Failure } from '../../base/failure'
import { translateForUser, t } from '../../base/language'
import { findFreeName } from '../../base/names'
import { newId } from '../../base/new-id'
import type { Row } from '../../base/table'
import { getReleaseStatus } from '../../state/market-applications'
import { getAppsOfRobot, getIconUrl } from '../../state/market-apps'
import { getDraftSnapshot } from '../../state/robot-snapshot'
import { isDraftPublished, getRobotVersions } from '../../state/robot-versions'
import { addRobot, addRobotCopy, getRobotsWithoutComponents } from '../../state/robots'
import type { Robot } from '../../state/rows/robot'
import type { ConsoleRequestGroup } from '../console-request-group'
import { getRobotDeletionWarning, removeRobotFromTasks } from './robot-deletion'
import { searchAndSortRobots } from './search-and-sort-robots'
import { requireValidRobotName, renameRobot } from './robot-names'

export const designRobotRequests: ConsoleRequestGroup = ({ get, post }, { state, session }) => {
  const { robots, dataTables } = state
  // The name is checked while the object is being built, so an invalid name throws before anything
  // is stored.
  const newRobot = (name: string) => ({
    id: newId(),
    workspaceId: session().workspaceId,
    name: requireValidRobotName(state, name),
  })

  function entryOf({ id, name, updateTime, enabledVersion, origin }: Row<Robot>) {
    // `latest` is undefined for a robot that was never published. Its list entry then has no icon
    // and 0 as its latest version.
    const [latest] = getRobotVersions(state, id)
    // Used only if the draft is published. A robot that is shared in a market but has unpublished
    // changes is therefore listed as "editing".
    const released = getAppsOfRobot(state, id).length ? 'shared' : 'published'
    return {
      robotId: id,
      robotName: name,
      updateTime,
      publishStatus: isDraftPublished(state, id) ? released : 'editing',
      applicationStatus: getReleaseStatus(state, id),
      iconUrl: latest && getIconUrl(latest.description),
      version: enabledVersion,
      latestVersion: latest?.version ?? 0,
      editEnable: origin?.isEditable === false ? 0 : 1,
    }
  }

  post('/api/robot/robot-design/design-list', (args) => {
    // A robot has an origin if it came from elsewhere. Without the market filter, only robots
    // without an origin are listed, so a market robot whose `lists` lacks "design" appears under
    // neither choice.
    const isListed = ({ origin }: Robot) =>
      args.optionalText('dataSource') === 'market' ? origin?.lists.includes('design') : !origin
    return searchAndSortRobots(getRobotsWithoutComponents(state).filter(isListed), args, entryOf)
  })
  post('/api/robot/robot-design/create-name', (_, request) =>
    findFreeName(translateForUser(request, t('应用1', 'Application 1')), getRobotsWithoutComponents(state)),
  )
  post('/api/robot/robot-design/create', (args) => {
    const robot = newRobot(args.text('name'))
    addRobot(state, robot)
    return { robotId: robot.id }
  })
  // A usable name gives an empty answer, and the error is the only sign of an unusable one.
  get('/api/robot/robot-design/design-name-dup', (args) => {
    requireValidRobotName(state, args.text('newName'), args.text('robotId'))
  })
  get('/api/robot/robot-design/rename', (args) =>
    renameRobot(state, args.text('robotId'), args.text('newName')),
  )
  get('/api/robot/robot-design/copy-design-robot', (args) => {
    const { id, origin } = robots.get(args.text('robotId'))
    // The publisher of a shared robot can prevent others from reading its flows. Don't copy such a robot,
    // because the user could open the copy in the editor.
    if (origin?.isEditable === false) {
      throw new Failure(
        t(
          '该应用未开放源码，不能创建副本',
          'The source of this application is closed, so it cannot be copied',
        ),
      )
    }
    const copy = newRobot(args.text('robotName'))
    addRobotCopy(state, copy, getDraftSnapshot(state, id))
    // A data table has the id of its robot, so the copy needs a row under its own id. Robots
    // without a data table are skipped.
    if (dataTables.has(id)) dataTables.put({ ...dataTables.get(id), id: copy.id })
  })
  get('/api/robot/robot-design/delete-robot-res', (args) => getRobotDeletionWarning(state, 'design', args))
  post('/api/robot/robot-design/delete-robot', (args) => {
    const { id } = robots.get(args.text('robotId'))
    // This throws if a task has been added since the warning, so it must run before the robot is
    // removed.
    removeRobotFromTasks(state, id, args)
    robots.remove(id)
  })
}
