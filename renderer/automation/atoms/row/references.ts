import type { FlowNode } from '@/automation/flow/flow-node'

/** The atoms of one process that use something. */
export interface ProcessReferences {
  processId: string
  processName: string
  /** A line counts from 1. There may be thousands, so a node is made only when it is shown. */
  atoms: { line: number; node: () => FlowNode }[]
}
