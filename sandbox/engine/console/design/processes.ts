/*
 * Creates, reads, changes, copies and deletes the flows of a robot. The steps of a flow are stored
 * as JSON text and returned as that same text. Names are unique within a robot: one request
 * suggests a free name, and creating or renaming checks it again. The copy request also serves
 * Python modules, because both kinds of rows can own parameters.
 */
import { translateForUser, t } from '../../base/language'
import { findFreeName, assertNameNotTaken } from '../../base/names'
import { currentTime } from '../../base/time'
import { MAIN_PROCESS } from '../../state/rows/process'
import type { ConsoleRequestGroup } from '../console-request-group'

export const processRequests: ConsoleRequestGroup = ({ post }, { state }) => {
  const { robots, processes, modules, parameters } = state
  const processesOf = (robotId: string) => processes.where((process) => process.robotId === robotId)

  post('/api/robot/process/process-json', (args) => processes.get(args.text('processId')).json)
  post('/api/robot/process/save', (args) => {
    // `jsonText` refuses text that isn't valid JSON with the status 400, so the stored flow stays
    // as it was.
    const { robotId } = processes.change(args.text('processId'), { json: args.jsonText('processJson') })
    robots.change(robotId, { updateTime: currentTime() })
  })
  post('/api/robot/process/name', (args, request) => {
    const first = translateForUser(request, t('子流程1', 'Subprocess 1'))
    return findFreeName(first, processesOf(args.text('robotId')))
  })
  post('/api/robot/process/create', (args) => {
    const robotId = robots.get(args.text('robotId')).id
    const name = args.text('processName')
    assertNameNotTaken(name, processesOf(robotId))
    return { processId: processes.add({ robotId, name, json: '[]' }).id }
  })
  post('/api/robot/process/rename', (args) => {
    const { id, robotId } = processes.get(args.text('processId'))
    const name = args.text('processName')
    assertNameNotTaken(name, processesOf(robotId), id)
    processes.change(id, { name })
  })
  post('/api/robot/process/delete', (args) => {
    const { id, name } = processes.get(args.text('processId'))
    // The main flow is recognized by its name alone. It has to stay, because the parameters of the
    // robot belong to it.
    if (name === MAIN_PROCESS) return false
    processes.remove(id)
    return true
  })
  // Copies a flow or a Python module. For a module, `processId` contains the id of the module.
  post('/api/robot/process/copy', (args) => {
    const table = args.text('type') === 'module' ? modules : processes
    const { id, robotId, name } = table.get(args.text('processId'))
    const siblings = table.all().filter((row) => row.robotId === robotId)
    // The original is among the siblings, so its own name is taken and the copy gets a different
    // one.
    const copy = table.copy(id, { name: findFreeName(name, siblings) })
    // Parameters are separate rows, so copying the flow or module doesn't bring them along. Each
    // copy keeps its details and only points to the new owner.
    for (const parameter of parameters.where(({ resourceId }) => resourceId === id)) {
      parameters.copy(parameter.id, { resourceId: copy.id })
    }
    return { id: copy.id, name: copy.name }
  })
}
