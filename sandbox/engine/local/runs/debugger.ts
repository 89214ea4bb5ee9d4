import { EventEmitter, once } from 'node:events'
import type { DebugVariables } from '../../../../common/run-protocol'
import type { Arguments } from '../../http/arguments'
import type { SavedNode } from '../../state/saved-flow'
import type { Place } from './interpreter/host'
import { asText, getValueType } from './interpreter/values'
import type { Variables } from './interpreter/variables'

export function describeVariables(
  { globals, locals }: Variables,
  hideSecrets: (text: string) => string,
): DebugVariables {
  const entries = [...globals, ...locals].map(([name, value]) => [
    name,
    { value: hideSecrets(asText(value)), types: getValueType(value) },
  ])
  return Object.fromEntries(entries)
}

/**
 * Decides at which actions of the flow a debug run stops, and keeps the run waiting until the user continues
 * it.
 */
export class Debugger {
  private isStepping = false
  /**
   * Breakpoints that the user has set (true) or removed (false) during the run. They override the breakpoints
   * that are stored in the robot.
   */
  private readonly changes = new Map<string, boolean>()
  private readonly events = new EventEmitter()

  stopsAt({ process_id, line }: Place, { breakpoint }: SavedNode): boolean {
    return this.isStepping || (this.changes.get(`${process_id}:${line}`) ?? breakpoint === true)
  }

  async waitUntilContinued(signal: AbortSignal): Promise<void> {
    await once(this.events, 'go', { signal })
  }

  /**
   * Executes a command that the user has given in the editor. Returns true if the command continues the run,
   * because the editor expects a response only to such commands.
   */
  obey(command: Arguments): boolean {
    const key = command.optionalText('key')
    const points = command.record('data')
    if (Array.isArray(points.value('break_list'))) {
      for (const point of points.records('break_list')) {
        this.changes.set(
          `${point.optionalText('process_id')}:${point.optionalText('line')}`,
          key === 'add_break',
        )
      }
    }
    if (key !== 'next' && key !== 'continue') return false
    this.isStepping = key === 'next'
    this.events.emit('go')
    return true
  }
}
