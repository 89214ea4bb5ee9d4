/*
 * Lists and edits the parameters of flows and Python modules. Each parameter row points to its
 * owner through `resourceId`, which holds either a flow id or a module id. Adding finds the owner
 * from the request, while updating takes it from the stored row, and both pass through the same
 * check for duplicate names. Listing can also answer from a stored version instead of the editable
 * rows, depending on what the request names.
 */
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Arguments } from '../../http/arguments'
import { findComponentVersion, getComponentVersions } from '../../state/component-versions'
import {
  getVersionParameters,
  getParametersWithUserValues,
  getRobotVersion,
} from '../../state/robot-versions'
import { INPUT, OUTPUT, type Parameter } from '../../state/rows/parameter'
import { MAIN_PROCESS } from '../../state/rows/process'
import type { ConsoleRequestGroup } from '../console-request-group'

export const parameterRequests: ConsoleRequestGroup = ({ post }, { state }) => {
  const { robots, processes, modules, parameters } = state

  /**
   * Returns the flow or Python module whose parameters are requested or changed. If the request names
   * neither, returns the main flow, because its parameters are the parameters of the robot.
   */
  const resourceOf = (args: Arguments) => {
    if (args.optionalText('moduleId')) return modules.get(args.text('moduleId'))
    if (args.optionalText('processId')) return processes.get(args.text('processId'))
    const robot = robots.get(args.text('robotId'))
    const main = processes.find(({ robotId, name }) => robotId === robot.id && name === MAIN_PROCESS)
    return processes.get(main?.id ?? '')
  }
  // Checks the name within one flow or module and collects the fields to store. An update passes
  // its own id, so a parameter may keep its name. Without `ownId`, every row that holds the name
  // is a conflict.
  const readDetails = (args: Arguments, resourceId: string, ownId?: string) => {
    const varName = args.text('varName')
    const holder = parameters.find((row) => row.resourceId === resourceId && row.varName === varName)
    if (holder && holder.id !== ownId) {
      throw new Failure(t('参数名已存在', 'A parameter of this name exists already'))
    }
    // Missing or non-numeric text gives 0 or NaN and so means INPUT, as does "0". Another number,
    // such as "1", means OUTPUT. The field is set every time, so an update that omits it stores
    // INPUT.
    const varDirection: Parameter['varDirection'] = Number(args.optionalText('varDirection')) ? OUTPUT : INPUT
    return { varName, varDirection, ...args.texts('varType', 'varValue', 'varDescribe') }
  }

  post('/api/robot/param/all', (args) => {
    const mode = args.optionalText('mode')
    // A missing version becomes 0 and skips this branch. The branch also requires that the robot
    // has component versions; other robots are handled below even if a version is given.
    const version = Number(args.optionalText('robotVersion'))
    if (version && getComponentVersions(state, args.optionalText('robotId')).length) {
      const component = findComponentVersion(state, args.text('robotId'), version)
      if (!component) throw new Failure(t('该组件没有这个版本', 'The component has no such version'))
      return getVersionParameters(component.source)
    }
    // `||` rather than `??` lets an empty `processId` fall through to `moduleId`.
    const namesResource = args.optionalText('processId') || args.optionalText('moduleId')
    // If the request names neither a flow nor a Python module, it's about running the robot outside of the
    // editor. So return the parameters of the enabled version, because this version is run there.
    if (!namesResource && robots.get(args.text('robotId')).enabledVersion) {
      const enabled = getRobotVersion(state, args.text('robotId'))
      // In the mode "EXECUTOR" the list carries the values the user has set. Otherwise it shows
      // the parameters as the version defines them.
      return mode === 'EXECUTOR' ? getParametersWithUserValues(state, enabled) : getVersionParameters(enabled)
    }
    const { id } = resourceOf(args)
    // Clients don't know `resourceId`. The table that contains the id decides whether it is sent
    // as `moduleId` or `processId`.
    const idName = modules.has(id) ? 'moduleId' : 'processId'
    return parameters
      .where(({ resourceId }) => resourceId === id)
      .map(({ resourceId, ...parameter }) => ({ ...parameter, [idName]: resourceId }))
  })
  post('/api/robot/param/add', (args) => {
    const { id, robotId } = resourceOf(args)
    const empty = { varType: 'Str', varValue: '', varDescribe: '' }
    // The defaults are spread first, so details from the request override them and they remain
    // only for fields that `readDetails` leaves out.
    return parameters.add({ robotId, resourceId: id, ...empty, ...readDetails(args, id) }).id
  })
  post('/api/robot/param/update', (args) => {
    const { id, resourceId } = parameters.get(args.text('id'))
    parameters.change(id, readDetails(args, resourceId, id))
    return true
  })
  post('/api/robot/param/delete', (args) => {
    parameters.remove(args.text('id'))
    return true
  })
}
