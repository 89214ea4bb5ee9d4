import type { Breakpoint, DebugVariables, RunEvent } from '@common/run-protocol'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { ref, shallowRef } from 'vue'
import type { RunConnection } from './run-connection'
import { stamped } from './run-socket'

/** An atom of the run: the one at which the debugger stands, or at which the run has failed. */
export interface RunPlace {
  atomId?: string
  processId?: string
  line?: number
}

export const placeOf = ({ data }: RunEvent): RunPlace => ({
  atomId: data.line_id,
  processId: data.process_id,
  line: data.line,
})

/** Steps through a run. `connection` answers the line to the run that is debugged, if there is one. */
export function createRunDebugger(isDebugging: () => boolean, connection: () => RunConnection | undefined) {
  /** Empty while the debugger does not stand still. */
  const debugData = shallowRef<RunPlace>({})
  const debugDataVar = shallowRef<DebugVariables>({})
  const debugProcessId = ref<string>()
  let pendingStepId: string | undefined
  /** Where it was sent. */
  let leftPlace: RunPlace | undefined

  function follow(event: RunEvent): void {
    const { process_id, debug_data } = event.data
    if (process_id) debugProcessId.value = process_id
    if (debug_data?.data) {
      const variables = Object.entries(debug_data.data)
      debugDataVar.value = Object.fromEntries(variables.filter(([, variable]) => variable))
    }
    const isTaken = event.reply_event_id && event.reply_event_id === pendingStepId
    // The answer may come after the next break.
    if (isTaken && debugData.value === leftPlace) debugData.value = {}
    if (debug_data?.is_break) debugData.value = placeOf(event)
  }

  /** The variables stay in sight until the next run. */
  function leave(): void {
    debugData.value = {}
    debugProcessId.value = undefined
  }

  function step(key: 'next' | 'continue'): void {
    if (!isDebugging()) return void message.warning(t('common.startDebugFirst'))
    // Pressed twice before the engine has answered.
    if (debugData.value === leftPlace) return
    const command = stamped({ channel: 'flow', key, data: {} })
    pendingStepId = command.event_id
    leftPlace = debugData.value
    connection()?.send(command)
  }

  function breakPointDebug(add: boolean, break_list: Breakpoint[]): void {
    if (!isDebugging()) return
    const key = add ? 'add_break' : 'clear_break'
    connection()?.send(stamped({ channel: 'flow', key, data: { break_list } }))
  }

  return {
    follow,
    leave,
    debugData,
    debugDataVar,
    debugProcessId,
    nextStepDebug: () => step('next'),
    continueDebug: () => step('continue'),
    breakPointDebug,
  }
}
