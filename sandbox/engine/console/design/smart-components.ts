/*
 * Stores smart components of robots together with all their versions and returns them to the
 * editor. One save request both creates and updates: without `smartId` it adds a component, with
 * it the fields of the existing one are replaced. Every access to an existing component first
 * checks that it belongs to the robot named in the request.
 */
import { isPlainObject } from 'es-toolkit'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { currentTime } from '../../base/time'
import { type Arguments, createInvalidRequestError } from '../../http/arguments'
import type { SmartVersion } from '../../state/rows/smart-component'
import type { ConsoleRequestGroup } from '../console-request-group'

/**
 * Checks only the two fields named here. Further fields of an entry are neither refused nor
 * removed.
 */
const isVersion = (entry: unknown): entry is SmartVersion =>
  isPlainObject(entry) && Number.isInteger(entry.version) && typeof entry.smartCode === 'string'

export const smartComponentRequests: ConsoleRequestGroup = (
  { post },
  { state: { robots, smartComponents } },
) => {
  function componentOf(args: Arguments) {
    const component = smartComponents.get(args.text('smartId'))
    if (component.robotId === args.text('robotId')) return component
    throw new Failure(t('这个智能组件属于另一个应用', 'This smart component belongs to another app'))
  }

  post('/api/robot/smart/save', (args) => {
    const versionList = args.record('detail').list('versionList')
    // `every` is true for an empty list, so a component without versions can be saved.
    if (!versionList.every(isVersion)) {
      throw createInvalidRequestError('A version lacks its number or its code.')
    }
    const fields = {
      robotId: robots.get(args.text('robotId')).id,
      smartType: args.text('smartType'),
      versionList,
    }
    // `componentOf` runs before the change, so a save cannot move a component from one robot to
    // another.
    const { id } = args.optionalText('smartId')
      ? smartComponents.change(componentOf(args).id, fields)
      : smartComponents.add(fields)
    robots.change(fields.robotId, { updateTime: currentTime() })
    return { smartId: id }
  })
  post('/api/robot/smart/detail/all', (args) => {
    const { id, robotId, smartType, versionList } = componentOf(args)
    return { robotId, smartId: id, smartType, detail: { versionList } }
  })
}
