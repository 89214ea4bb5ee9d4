import type { FlowNode } from '@/automation/flow/flow-node'

/** The actions of one flow that use a certain element, image or parameter. */
export interface ProcessReferences {
  processId: string
  processName: string
  /**
   * `line` is the number of the action in the flow, starting at 1. `node` returns the action. It is a
   * function, because thousands of actions may use the same element, and only a few of them are displayed at
   * once.
   */
  atoms: { line: number; node: () => FlowNode }[]
}
