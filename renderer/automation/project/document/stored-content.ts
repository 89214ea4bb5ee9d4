import { isEqual } from 'es-toolkit'
import type { SavedNode } from '@/automation/flow/flow-node'
import { parseProcessJson } from '@/automation/flow/node-forms'

export type Content = readonly SavedNode[] | string

/** A process's nodes or a module's code, as the service keeps it. */
export const textOfContent = (content: Content) =>
  typeof content === 'string' ? content : JSON.stringify(content)

/** Whether an answer of the service is what was sent to it. It may keep the fields of a node in another order. */
export function isContentOf(answer: Content, sent: Content): boolean {
  const text = textOfContent(sent)
  // The texts are mostly the same, and much faster to compare.
  return (
    textOfContent(answer) === text || (typeof sent !== 'string' && isEqual(answer, parseProcessJson(text)))
  )
}
