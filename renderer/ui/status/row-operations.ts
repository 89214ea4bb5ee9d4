import { ref, type VNode } from 'vue'

/** One operation of a table row. Its texts may be message keys or finished texts. */
export interface OperMenuOption<Row extends object = object> {
  /** `edit` and `run` are off while a robot runs from its editor. */
  key: string
  text: string
  icon: VNode
  clickFn(row: Row): void
  disableFn?(row: Row): boolean
  /** Why `disableFn` switched the operation off. */
  disableTip?: string
}

/** True while this window runs a robot from its editor. The store that starts runs keeps it up to date. */
export const editorRunning = ref(false)

export function isOperationDisabled(option: OperMenuOption, row: object): boolean {
  if (option.disableFn?.(row)) return true
  if (editorRunning.value && (option.key === 'edit' || option.key === 'run')) return true
  // Rows that say nothing about editing may be edited.
  return option.key === 'edit' && (Reflect.get(row, 'editEnable') ?? 1) !== 1
}
