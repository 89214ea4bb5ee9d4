/*
 * Handles the console's requests to list, create, rename, copy, publish and delete reusable
 * components. A component is a robot row plus an entry in `components` under the same id, so the
 * handlers combine robot functions with a lookup in that table. New names pass through
 * `checkName`, which `add` calls for new components and copies, and `rename` for renaming and
 * publishing. Deletion first searches drafts and published versions for robots that still depend
 * on the component.
 */
import { Failure } from '../../base/failure'
import { translateForUser, t } from '../../base/language'
import { findFreeName, assertNameNotBlank, assertNameNotTaken } from '../../base/names'
import { newId } from '../../base/new-id'
import { currentTime } from '../../base/time'
import { type Arguments, createInvalidRequestError } from '../../http/arguments'
import { getDraftSnapshot } from '../../state/robot-snapshot'
import {
  isDraftPublished,
  getNextVersionNumber,
  publishDraft,
  assertNextVersion,
  getRobotVersion,
  getRobotVersions,
} from '../../state/robot-versions'
import { addRobot, addRobotCopy } from '../../state/robots'
import type { ConsoleRequestGroup } from '../console-request-group'
import { searchAndSortRobots } from '../robots/search-and-sort-robots'
import { getComponentSummary, getComponents } from './component-summary'

/** Answers requests about the reusable components that the user has created. */
export const componentRequests: ConsoleRequestGroup = ({ get, post }, { state, session }) => {
  const { robots, components, componentUses } = state
  // Looks the id up in `components`, not in `robots`, so the id has to belong to a component and
  // not just to some robot.
  const requestedComponent = (args: Arguments) =>
    getComponentSummary(state, components.get(args.text('componentId')).id)

  // Compares the name with components only, so a robot may have the same one. `ownId` leaves out
  // the component being renamed. The name is returned so that callers can check it while they
  // build a row.
  function checkName(name: string, ownId?: string): string {
    assertNameNotBlank(name)
    assertNameNotTaken(name, getComponents(state), ownId)
    return name
  }

  // The name is checked while the row is built, before anything is stored, so a refused name
  // leaves nothing behind. A copy is made from the source's current draft, not from its newest
  // published version. The entry in `components` is what turns the new robot into a component.
  function add(name: string, sourceId?: string): string {
    const robot = { id: newId(), workspaceId: session().workspaceId, name: checkName(name) }
    if (sourceId) addRobotCopy(state, robot, getDraftSnapshot(state, sourceId))
    else addRobot(state, robot)
    return components.put({ id: robot.id }).id
  }

  // Passing the component's own id lets it keep its name, which happens whenever a new version is
  // published under the old name.
  const rename = (id: string, name: string) =>
    void robots.change(id, { name: checkName(name, id), updateTime: currentTime() })

  /**
   * Returns the robots that use a reusable component, either in the editor or in their published version.
   * They would fail if the component were deleted.
   */
  const robotsUsing = (componentId: string) =>
    robots.where(({ id, enabledVersion }) =>
      [
        ...componentUses.where(({ robotId }) => robotId === id),
        ...(enabledVersion ? getRobotVersion(state, id).snapshot.componentUses : []),
      ].some((use) => use.componentId === componentId && use.version > 0),
    )

  // `transformStatus` describes the draft, while `version` is the enabled version and is 0 before
  // the first publication.
  post('/api/robot/component/page-list', (args) =>
    searchAndSortRobots(getComponents(state), args, ({ id, name, updateTime, enabledVersion }) => ({
      componentId: id,
      name,
      updateTime,
      transformStatus: isDraftPublished(state, id) ? 'published' : 'editing',
      version: enabledVersion,
    })),
  )
  post('/api/robot/component/create-name', (_, request) =>
    findFreeName(translateForUser(request, t('组件1', 'Component 1')), getComponents(state)),
  )
  // Returns true if the name is taken. Without a `componentId`, no component is left out of the
  // comparison. An empty id is an error, so a client has to omit the id for a new component.
  post('/api/robot/component/check-name', (args) => {
    if (args.value('componentId') === '') {
      throw createInvalidRequestError('A new component has no id to name.')
    }
    return getComponents(state).some(
      ({ id, name }) => name === args.optionalText('name') && id !== args.optionalText('componentId'),
    )
  })
  get('/api/robot/component/create', (args) => ({ robotId: add(args.text('componentName')) }))
  get('/api/robot/component/rename', (args) =>
    rename(requestedComponent(args).componentId, args.text('newName')),
  )
  // For a component called Tax, an English request starts the search for a free name at 'Tax copy
  // 1'.
  get('/api/robot/component/copy/create-name', (args, request) =>
    findFreeName(
      requestedComponent(args).name + translateForUser(request, t('副本1', ' copy 1')),
      getComponents(state),
    ),
  )
  get(
    '/api/robot/component/copy',
    (args) => void add(args.text('name'), requestedComponent(args).componentId),
  )
  get('/api/robot/component/delete', (args) => {
    const { componentId } = requestedComponent(args)
    // The names go into the error message, so the user knows which robots to change first.
    const names = robotsUsing(componentId).map(({ name }) => name)
    if (names.length > 0) {
      throw new Failure(
        t(
          `该组件正被应用使用，不能删除：${names.join('、')}`,
          `This component cannot be deleted while it is used by: ${names.join(', ')}`,
        ),
      )
    }
    robots.remove(componentId)
    // Uses with a version above 0 have blocked the deletion by now. This clears the remaining
    // rows, such as those with version 0, which would otherwise point to a component that is gone.
    componentUses.removeWhere((use) => use.componentId === componentId)
  })
  get('/api/robot/component/info', (args) => {
    const component = requestedComponent(args)
    const versionInfoList = getRobotVersions(state, component.componentId).map(
      ({ version, createTime, description }) => ({ version, createTime, updateLog: description.updateLog }),
    )
    const creator = state.accounts.find(({ id }) => id === session().accountId)
    // `||` makes an empty display name fall back to the login name, which `??` would not do.
    return { ...component, creatorName: creator?.name || creator?.loginName, versionInfoList }
  })

  get('/api/robot/component-version/next-version', (args) =>
    getNextVersionNumber(state, requestedComponent(args).componentId),
  )
  post('/api/robot/component-version/create', (args) => {
    const { componentId } = requestedComponent(args)
    // The number is checked before anything changes, so an outdated request can't rename the
    // component. The rename comes before publishing so that the new version is made under the new
    // name.
    assertNextVersion(state, componentId, args.wholeNumber('nextVersion'))
    rename(componentId, args.text('name'))
    publishDraft(state, componentId, args.texts('icon', 'introduction', 'updateLog'))
    return true
  })
}
