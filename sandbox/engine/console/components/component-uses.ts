/*
 * Keeps track of which version of a reusable component each robot uses, and which components are
 * blocked for it. A robot and a component share at most one row in `componentUses`, created at the
 * first change. The responses combine this row with the summary of the newest published version.
 */
import type { Arguments } from '../../http/arguments'
import type { ComponentUse } from '../../state/rows/component'
import type { ConsoleRequestGroup } from '../console-request-group'
import { getComponentSummary } from './component-summary'

/** Answers the editor's requests about the reusable components that a robot can use as actions. */
export const componentUseRequests: ConsoleRequestGroup = ({ post }, { state }) => {
  const { robots, components, componentUses } = state

  const useOf = (robotId: string, componentId: string) =>
    componentUses.find((use) => use.robotId === robotId && use.componentId === componentId)
  const entryOf = (robotId: string, componentId: string) => {
    const component = getComponentSummary(state, componentId)
    const { latestVersion } = component
    const use = useOf(robotId, componentId)
    // Without a row, or with version 0, the robot gets the newest version. If it uses version 1
    // and the newest is 2, `version` is 1 and `isLatest` is 0.
    const version = use?.version || latestVersion
    const versions = {
      version,
      componentVersion: version,
      isLatest: Number(version === latestVersion),
    }
    return { ...component, ...versions, blocked: Number(use?.isBlocked ?? false) }
  }
  // Components that have never been published have `latestVersion` 0 and are left out, because
  // there is no version to use.
  const entriesOf = (args: Arguments) => {
    const robotId = robots.get(args.text('robotId')).id
    return components
      .all()
      .map(({ id }) => entryOf(robotId, id))
      .filter(({ latestVersion }) => latestVersion > 0)
  }
  const requestedEntry = (args: Arguments) => entryOf(args.text('robotId'), args.text('componentId'))
  // Changes the row of this robot and component, or adds one if there is none. Fields that aren't
  // in `changes` keep their value, so blocking a component doesn't affect the selected version.
  const changeUse = (args: Arguments, changes: Partial<ComponentUse>) => {
    const robotId = robots.get(args.text('robotId')).id
    const componentId = args.text('componentId')
    const use = useOf(robotId, componentId)
    if (use) componentUses.change(use.id, changes)
    else {
      // `changes` comes last, so that it replaces the defaults. A component that is blocked before
      // it's used gets version 0, which selects no particular version.
      componentUses.add({
        robotId,
        componentId: getComponentSummary(state, componentId).componentId,
        version: 0,
        isBlocked: false,
        ...changes,
      })
    }
    return true
  }

  post('/api/robot/component/editing/list', (args) => entriesOf(args).filter(({ blocked }) => !blocked))
  post('/api/robot/component/editing/manage-list', entriesOf)
  post('/api/robot/component/editing/info', requestedEntry)
  post('/api/robot/component-robot-block/add', (args) => changeUse(args, { isBlocked: true }))
  post('/api/robot/component-robot-block/delete', (args) => changeUse(args, { isBlocked: false }))
  post('/api/robot/component-robot-use/edit', requestedEntry)
  // Stores the version that the robot gets at the moment, so that a version published later
  // doesn't replace it. If a version is already selected, it stays selected.
  post('/api/robot/component-robot-use/add', (args) =>
    changeUse(args, { version: requestedEntry(args).version }),
  )
  // The newest version is the upper limit, so a robot can't select a version that hasn't been
  // published.
  post('/api/robot/component-robot-use/update', (args) =>
    changeUse(args, { version: args.count('componentVersion', requestedEntry(args).latestVersion) }),
  )
  // The row remains, and with it the information whether the component is blocked. Version 0 only
  // cancels the selection, so the newest version applies again.
  post('/api/robot/component-robot-use/delete', (args) => changeUse(args, { version: 0 }))
}
