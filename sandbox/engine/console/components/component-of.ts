import { componentVersionsOf } from '../../state/component-versions'
import type { State } from '../../state/state'

/** Components are robots, whose names count among components only. */
export const componentRobots = ({ robots, components }: State) => robots.where(({ id }) => components.has(id))

/** A component looks as its newest version says; `latestVersion` is 0 until it is published. */
export function componentOf(state: State, componentId: string) {
  const [latest] = componentVersionsOf(state, componentId)
  const { name } = latest ?? state.robots.get(state.components.get(componentId).id)
  const { icon = '', introduction = '' } = latest?.source.description ?? {}
  return { componentId, name, icon, introduction, latestVersion: latest?.source.version ?? 0 }
}
