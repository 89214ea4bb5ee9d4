import { EventEmitter, once } from 'node:events'
import type { DebugVariables } from '../../../../common/run-protocol'
import type { Arguments } from '../../http/arguments'
import type { SavedNode } from '../../state/saved-flow'
import type { Place } from './interpreter/host'
import { asText, typeOf } from './interpreter/values'
import type { Variables } from './interpreter/variables'

export function debugVariables(
  { globals, locals }: Variables,
  shown: (text: string) => string,
): DebugVariables {
  const entries = [...globals, ...locals].map(([name, value]) => [
    name,
    { value: shown(asText(value)), types: typeOf(value) },
  ])
  return Object.fromEntries(entries)
}

/** Decides where a debug run stands still, and holds it there. */
export class Debugger {
  private isStepping = false
  /** Breakpoints set and cleared during the run, over those that were saved. */
  private readonly changes = new Map<string, boolean>()
  private readonly events = new EventEmitter()

  stopsAt({ process_id, line }: Place, { breakpoint }: SavedNode): boolean {
    return this.isStepping || (this.changes.get(`${process_id}:${line}`) ?? breakpoint === true)
  }

  async hold(signal: AbortSignal): Promise<void> {
    await once(this.events, 'go', { signal })
  }

  /** Says whether it was a command to go on, which the page wants answered. */
  obey(command: Arguments): boolean {
    const key = command.optional('key')
    const points = command.record('data')
    if (Array.isArray(points.value('break_list'))) {
      for (const point of points.records('break_list')) {
        this.changes.set(`${point.optional('process_id')}:${point.optional('line')}`, key === 'add_break')
      }
    }
    if (key !== 'next' && key !== 'continue') return false
    this.isStepping = key === 'next'
    this.events.emit('go')
    return true
  }
}
