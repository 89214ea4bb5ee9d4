/*
 * Lists, creates, changes and deletes the global variables of a robot. Creating and saving both
 * call `throwIfTaken` before they write, which keeps each name unique within its robot, while
 * different robots may use the same name. Rows call their key `id`, but clients see it as
 * `globalId`.
 */
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Arguments } from '../../http/arguments'
import type { ConsoleRequestGroup } from '../console-request-group'

export const globalRequests: ConsoleRequestGroup = ({ post }, { state: { robots, globals } }) => {
  const throwIfTaken = (name: string, robotId: string, ownId?: string) => {
    const holder = globals.find((row) => row.varName === name && row.robotId === robotId)
    // A variable that already holds the name may keep it. A new variable has no `ownId`, so there
    // any holder is a clash.
    if (!holder || holder.id === ownId) return
    throw new Failure(t('变量名已存在', 'A variable of this name exists already'))
  }
  const readDetails = (args: Arguments) => args.texts('varType', 'varValue', 'varDescribe')

  post('/api/robot/global/all', (args) => {
    const robotId = robots.get(args.text('robotId')).id
    return globals
      .where((row) => row.robotId === robotId)
      .map(({ id, ...variable }) => ({ ...variable, globalId: id }))
  })
  post('/api/robot/global/create', (args) => {
    const robotId = robots.get(args.text('robotId')).id
    const varName = args.text('varName')
    throwIfTaken(varName, robotId)
    // The defaults come first so that values from the request replace them.
    globals.add({ robotId, varName, varType: 'Any', varValue: '', varDescribe: '', ...readDetails(args) })
  })
  post('/api/robot/global/save', (args) => {
    // The robot is taken from the stored row, not from the request, so the name is compared with
    // the variables of the robot that really owns this one.
    const { id, robotId } = globals.get(args.text('globalId'))
    const varName = args.text('varName')
    throwIfTaken(varName, robotId, id)
    globals.change(id, { varName, ...readDetails(args) })
  })
  post('/api/robot/global/delete', (args) => globals.remove(args.text('globalId')))
}
