import type { FlowNode } from '@/automation/flow/flow-node'

/** The nodes of one process that use a certain element, image or parameter. */
export interface ProcessReferences {
  processId: string
  processName: string
  /**
   * `line` is the row number, starting at 1. `node` is a function, because there may be thousands of uses:
   * each node is created only when it is displayed.
   */
  atoms: { line: number; node: () => FlowNode }[]
}
