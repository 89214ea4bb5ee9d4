import type { Breakpoint, DebugVariables, RunEvent } from '@common/run-protocol'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { ref, shallowRef } from 'vue'
import type { RunConnection } from './run-connection'
import { withIdAndTime } from './run-socket'

/**
 * An action of the running robot: the one at which the debugger is paused, or at which the run has failed.
 */
export interface RunPosition {
  atomId?: string
  processId?: string
  line?: number
}

export const getRunPosition = ({ data }: RunEvent): RunPosition => ({
  atomId: data.line_id,
  processId: data.process_id,
  line: data.line,
})

/**
 * Creates the functions with which the user debugs a running robot, for instance step by step.
 * `getConnection` returns the connection to the debug run, if there is one.
 */
export function createRunDebugger(
  isDebugging: () => boolean,
  getConnection: () => RunConnection | undefined,
) {
  /** The action at which the debug run is paused. While the robot is running, this is an empty object. */
  const debugData = shallowRef<RunPosition>({})
  const debugDataVar = shallowRef<DebugVariables>({})
  const debugProcessId = ref<string>()
  let pendingStepId: string | undefined
  /**
   * The value of `debugData` when the last command was sent, such as `next`. As long as `debugData` is the
   * same object, the engine hasn't accepted this command yet.
   */
  let positionAtLastCommand: RunPosition | undefined

  function handleEvent(event: RunEvent): void {
    const { process_id, debug_data } = event.data
    if (process_id) debugProcessId.value = process_id
    if (debug_data?.data) {
      const variables = Object.entries(debug_data.data)
      debugDataVar.value = Object.fromEntries(variables.filter(([, variable]) => variable))
    }
    const isStepAccepted = event.reply_event_id && event.reply_event_id === pendingStepId
    // The engine has accepted the command, so the run is no longer paused at this action. If the run is
    // already paused at the next action, keep the new value.
    if (isStepAccepted && debugData.value === positionAtLastCommand) debugData.value = {}
    if (debug_data?.is_break) debugData.value = getRunPosition(event)
  }

  /**
   * Called when the run has ended. `debugDataVar` isn't reset, so that the user can still see the values of
   * the variables.
   */
  function reset(): void {
    debugData.value = {}
    debugProcessId.value = undefined
  }

  function step(key: 'next' | 'continue'): void {
    if (!isDebugging()) return void message.warning(t('common.startDebugFirst'))
    // Don't send another command until the engine has accepted the previous one.
    if (debugData.value === positionAtLastCommand) return
    const command = withIdAndTime({ channel: 'flow', key, data: {} })
    pendingStepId = command.event_id
    positionAtLastCommand = debugData.value
    getConnection()?.send(command)
  }

  function breakPointDebug(add: boolean, break_list: Breakpoint[]): void {
    if (!isDebugging()) return
    const key = add ? 'add_break' : 'clear_break'
    getConnection()?.send(withIdAndTime({ channel: 'flow', key, data: { break_list } }))
  }

  return {
    handleEvent,
    reset,
    debugData,
    debugDataVar,
    debugProcessId,
    nextStepDebug: () => step('next'),
    continueDebug: () => step('continue'),
    breakPointDebug,
  }
}
