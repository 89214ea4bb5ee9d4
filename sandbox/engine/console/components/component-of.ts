import { versionsOf } from '../../state/robot-versions'
import type { State } from '../../state/state'

/** Components are robots, whose names count among components only. */
export const componentRobots = ({ robots, components }: State) => robots.where(({ id }) => components.has(id))

/** A component looks as its newest version says; `latestVersion` is 0 until it is published. */
export function componentOf(state: State, componentId: string) {
  const { name } = state.robots.get(state.components.get(componentId).id)
  const [latest] = versionsOf(state, componentId)
  const { icon = '', introduction = '' } = latest?.description ?? {}
  return { componentId, name, icon, introduction, latestVersion: latest?.version ?? 0 }
}
