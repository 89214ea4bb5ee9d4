import { getComponentVersions } from '../../state/component-versions'
import type { State } from '../../state/state'

/** Returns all reusable components. They are stored in the same table as robots. */
export const getComponents = ({ robots, components }: State) => robots.where(({ id }) => components.has(id))

/**
 * Returns the name, icon and introduction of a reusable component, as in its newest published version.
 * `latestVersion` is 0 if no version has been published.
 */
export function getComponentSummary(state: State, componentId: string) {
  const [latest] = getComponentVersions(state, componentId)
  const { name } = latest ?? state.robots.get(state.components.get(componentId).id)
  const { icon = '', introduction = '' } = latest?.source.description ?? {}
  return { componentId, name, icon, introduction, latestVersion: latest?.source.version ?? 0 }
}
