import { ref, type VNode } from 'vue'

/**
 * An operation in a table row, such as "Delete". `text` and `disableTip` are either keys of translations or
 * plain texts.
 */
export interface OperMenuOption<Row extends object = object> {
  /** Identifies the operation. `edit` and `run` are disabled while `isEditorRunWithoutDebugger` is true. */
  key: string
  text: string
  icon: VNode
  clickFn(row: Row): void
  disableFn?(row: Row): boolean
  /** Explains to the user why `disableFn` has disabled the operation. */
  disableTip?: string
}

/**
 * True while the robot editor is running a robot. During this time, no other robot can be edited or started
 * from a list. False during a debug run, because it can pause at a breakpoint for a long time.
 * `running-store.ts` sets this value.
 */
export const isEditorRunWithoutDebugger = ref(false)

export function isOperationDisabled(option: OperMenuOption, row: object): boolean {
  if (option.disableFn?.(row)) return true
  if (isEditorRunWithoutDebugger.value && (option.key === 'edit' || option.key === 'run')) return true
  // The operation is also enabled for rows without the field `editEnable`.
  return option.key === 'edit' && (Reflect.get(row, 'editEnable') ?? 1) !== 1
}
