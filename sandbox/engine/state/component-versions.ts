import { getRobotVersions } from './robot-versions'
import type { ObtainedComponent } from './rows/obtained-component'
import type { State } from './state'

type ComponentVersion = Pick<ObtainedComponent, 'name' | 'source'>

/**
 * Returns the versions of a component, newest first. For a component of another workspace, returns the
 * versions that were copied together with the robots that use it.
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

export const findComponentVersion = (state: State, componentId: string, version: number) =>
  getComponentVersions(state, componentId).find(({ source }) => source.version === version)
