import { ref, type VNode } from 'vue'

/** An operation in a table row. Its labels are either keys of translations or plain texts. */
export interface OperMenuOption<Row extends object = object> {
  /** Identifies the operation. `edit` and `run` are disabled while `isRunningWithoutDebugger` is true. */
  key: string
  text: string
  icon: VNode
  clickFn(row: Row): void
  disableFn?(row: Row): boolean
  /** Explains to the user why `disableFn` has disabled the operation. */
  disableTip?: string
}

/**
 * True while the editor runs a robot. False during a debug run, which can pause at a breakpoint for a long
 * time, so that the operations stay available. `running-store.ts` sets this value.
 */
export const isRunningWithoutDebugger = ref(false)

export function isOperationDisabled(option: OperMenuOption, row: object): boolean {
  if (option.disableFn?.(row)) return true
  if (isRunningWithoutDebugger.value && (option.key === 'edit' || option.key === 'run')) return true
  // A row without `editEnable` can be edited.
  return option.key === 'edit' && (Reflect.get(row, 'editEnable') ?? 1) !== 1
}
