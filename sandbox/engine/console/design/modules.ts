/*
 * Answers the console's requests about the Python modules of a robot. A client asks for a free
 * name first and then creates the module under it, which checks the name again because another
 * module may have taken it meanwhile. A new module starts with empty content, which the save
 * request fills and the open request reads back. Names only have to differ within one robot, so
 * each name check looks at the rows of that robot alone.
 */
import { translateForUser, t } from '../../base/language'
import { findFreeName, assertNameNotTaken } from '../../base/names'
import { currentTime } from '../../base/time'
import { getDraftSnapshot } from '../../state/robot-snapshot'
import type { ConsoleRequestGroup } from '../console-request-group'

export const moduleRequests: ConsoleRequestGroup = ({ get, post }, { state }) => {
  const { robots, modules, obtainedComponents } = state
  const modulesOf = (robotId: string) => modules.where((module) => module.robotId === robotId)

  post('/api/robot/module/processModuleList', (args) => {
    const robotId = args.text('robotId')
    // For an obtained component, the list comes from the snapshot stored with it. For other robots
    // it comes from the current draft. Either way, flows precede modules.
    const obtained = obtainedComponents.find(({ source }) => source.robotId === robotId)
    const content = obtained?.source.snapshot ?? getDraftSnapshot(state, robots.get(robotId).id)
    return [
      ...content.processes.map(({ id, name }) => ({ resourceId: id, name, resourceCategory: 'process' })),
      ...content.modules.map(({ id, name }) => ({ resourceId: id, name, resourceCategory: 'module' })),
    ]
  })
  post('/api/robot/module/open', (args) => ({ moduleContent: modules.get(args.text('moduleId')).content }))
  post('/api/robot/module/save', (args) => {
    const { robotId } = modules.change(args.text('moduleId'), { content: args.optionalText('moduleContent') })
    // New code counts as a change of the robot itself, so its time moves along with the content.
    robots.change(robotId, { updateTime: currentTime() })
    return true
  })
  get('/api/robot/module/newModuleName', (args, request) => {
    const first = translateForUser(request, t('子模块1', 'module1'))
    return findFreeName(first, modulesOf(args.text('robotId')))
  })
  post('/api/robot/module/create', (args) => {
    const robotId = robots.get(args.text('robotId')).id
    const name = args.text('moduleName')
    assertNameNotTaken(name, modulesOf(robotId))
    return { moduleId: modules.add({ robotId, name, content: '' }).id }
  })
  post('/api/robot/module/rename', (args) => {
    const { id, robotId } = modules.get(args.text('moduleId'))
    const name = args.text('moduleName')
    // Passing the module's own id keeps its row from counting as a conflict, so a module can be
    // saved under the name it already has.
    assertNameNotTaken(name, modulesOf(robotId), id)
    modules.change(id, { name })
    return true
  })
  get('/api/robot/module/delete', (args) => {
    modules.remove(modules.get(args.text('moduleId')).id)
    return true
  })
}
