import { Failure } from '../../base/failure'
import { inLanguageOf, t } from '../../base/language'
import { freeName } from '../../base/names'
import { newId } from '../../base/new-id'
import type { Row } from '../../base/table'
import { releaseStatusOf } from '../../state/market-applications'
import { appsOfRobot, iconUrlOf } from '../../state/market-apps'
import { snapshotOf } from '../../state/robot-snapshot'
import { isDraftPublished, versionsOf } from '../../state/robot-versions'
import { addRobot, addRobotFrom, plainRobots } from '../../state/robots'
import type { Robot } from '../../state/rows/robot'
import type { ConsoleFamily } from '../family'
import { deleteInfoOf, releaseFromTasks } from './robot-deletion'
import { robotPage } from './robot-list'
import { checkRobotName, renameRobot } from './robot-names'

export const designRobotRequests: ConsoleFamily = ({ get, post }, { state, session }) => {
  const { robots, dataTables } = state
  const newRobot = (name: string) => ({
    id: newId(),
    workspaceId: session().workspaceId,
    name: checkRobotName(state, name),
  })

  function entryOf({ id, name, updateTime, enabledVersion, origin }: Row<Robot>) {
    const [latest] = versionsOf(state, id)
    const released = appsOfRobot(state, id).length ? 'shared' : 'published'
    return {
      robotId: id,
      robotName: name,
      updateTime,
      publishStatus: isDraftPublished(state, id) ? released : 'editing',
      applicationStatus: releaseStatusOf(state, id),
      iconUrl: latest && iconUrlOf(latest.description),
      version: enabledVersion,
      latestVersion: latest?.version ?? 0,
      editEnable: origin?.isEditable === false ? 0 : 1,
    }
  }

  post('/api/robot/robot-design/design-list', (args) => {
    const isListed = ({ origin }: Robot) =>
      args.optional('dataSource') === 'market' ? origin?.lists.includes('design') : !origin
    return robotPage(plainRobots(state).filter(isListed), args, entryOf)
  })
  post('/api/robot/robot-design/create-name', (_, request) =>
    freeName(inLanguageOf(request, t('应用1', 'Application 1')), plainRobots(state)),
  )
  post('/api/robot/robot-design/create', (args) => {
    const robot = newRobot(args.text('name'))
    addRobot(state, robot)
    return { robotId: robot.id }
  })
  get('/api/robot/robot-design/design-name-dup', (args) => {
    checkRobotName(state, args.text('newName'), args.text('robotId'))
  })
  get('/api/robot/robot-design/rename', (args) =>
    renameRobot(state, args.text('robotId'), args.text('newName')),
  )
  get('/api/robot/robot-design/copy-design-robot', (args) => {
    const { id, origin } = robots.get(args.text('robotId'))
    // Refuse to copy a robot whose source isn't public: the user could open the copy in the editor and see
    // the source.
    if (origin?.isEditable === false) {
      throw new Failure(
        t(
          '该应用未开放源码，不能创建副本',
          'The source of this application is closed, so it cannot be copied',
        ),
      )
    }
    const copy = newRobot(args.text('robotName'))
    addRobotFrom(state, copy, snapshotOf(state, id))
    if (dataTables.has(id)) dataTables.put({ ...dataTables.get(id), id: copy.id })
  })
  get('/api/robot/robot-design/delete-robot-res', (args) => deleteInfoOf(state, 'design', args))
  post('/api/robot/robot-design/delete-robot', (args) => {
    const { id } = robots.get(args.text('robotId'))
    releaseFromTasks(state, id, args)
    robots.remove(id)
  })
}
