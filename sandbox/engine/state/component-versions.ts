import { versionsOf } from './robot-versions'
import type { ObtainedComponent } from './rows/obtained-component'
import type { State } from './state'

type ComponentVersion = Pick<ObtainedComponent, 'name' | 'source'>

/** The newest first: of a component of this workspace, or those that came with obtained robots. */
export function componentVersionsOf(state: State, componentId: string): ComponentVersion[] {
  if (state.components.has(componentId)) {
    const { name } = state.robots.get(componentId)
    return versionsOf(state, componentId).map((source) => ({ name, source }))
  }
  return state.obtainedComponents
    .where(({ source }) => source.robotId === componentId)
    .sort((one, other) => other.source.version - one.source.version)
}

export const componentVersionOf = (state: State, componentId: string, version: number) =>
  componentVersionsOf(state, componentId).find(({ source }) => source.version === version)
