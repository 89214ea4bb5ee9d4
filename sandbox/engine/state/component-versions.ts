import { versionsOf } from './robot-versions'
import type { ObtainedComponent } from './rows/obtained-component'
import type { State } from './state'

type ComponentVersion = Pick<ObtainedComponent, 'name' | 'source'>

/**
 * Returns the versions of a component, newest first. For a component of another workspace, returns the
 * versions that were copied together with the robots that use it.
 */
export function componentVersionsOf(state: State, componentId: string): ComponentVersion[] {
  if (state.components.has(componentId)) {
    const { name } = state.robots.get(componentId)
    return versionsOf(state, componentId).map((source) => ({ name, source }))
  }
  return state.obtainedComponents
    .where(({ source }) => source.robotId === componentId)
    .sort((a, b) => b.source.version - a.source.version)
}

export const componentVersionOf = (state: State, componentId: string, version: number) =>
  componentVersionsOf(state, componentId).find(({ source }) => source.version === version)
