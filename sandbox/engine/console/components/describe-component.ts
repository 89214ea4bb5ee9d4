import { getComponentVersions } from '../../state/component-versions'
import type { State } from '../../state/state'

/** Returns all components. They are stored as robots, but a component may have the same name as a robot. */
export const getComponents = ({ robots, components }: State) => robots.where(({ id }) => components.has(id))

/**
 * Returns a component with the name, icon and introduction of its newest version. `latestVersion` is 0 if no
 * version has been published.
 */
export function describeComponent(state: State, componentId: string) {
  const [latest] = getComponentVersions(state, componentId)
  const { name } = latest ?? state.robots.get(state.components.get(componentId).id)
  const { icon = '', introduction = '' } = latest?.source.description ?? {}
  return { componentId, name, icon, introduction, latestVersion: latest?.source.version ?? 0 }
}
