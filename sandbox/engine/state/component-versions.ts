import { getRobotVersions } from './robot-versions'
import type { ObtainedComponent } from './rows/obtained-component'
import type { State } from './state'

type ComponentVersion = Pick<ObtainedComponent, 'name' | 'source'>

/**
 * Returns the published versions of a reusable component, newest first. If the component belongs to another
 * workspace, returns only the versions that were copied into the user's workspace, together with shared
 * robots that use them.
 */
export function getComponentVersions(state: State, componentId: string): ComponentVersion[] {
  if (state.components.has(componentId)) {
    const { name } = state.robots.get(componentId)
    return getRobotVersions(state, componentId).map((source) => ({ name, source }))
  }
  return state.obtainedComponents
    .where(({ source }) => source.robotId === componentId)
    .sort((a, b) => b.source.version - a.source.version)
}

export const findComponentVersion = (
  state: State,
  componentId: string,
  version: number,
): ComponentVersion | undefined =>
  getComponentVersions(state, componentId).find(({ source }) => source.version === version)
