import { isPlainObject } from 'es-toolkit'
import type { SavedNode } from '@/automation/flow/flow-node'
import { withExactNumbers } from '@/foundation/transport/exact-numbers'

export type Content = readonly SavedNode[] | string

/** A process's nodes or a module's code, as the service is sent it. */
export const textOfContent = (content: Content) =>
  typeof content === 'string' ? content : JSON.stringify(content)

const inOneOrder = (_key: string, value: unknown) =>
  isPlainObject(value)
    ? Object.fromEntries(
        Object.entries(value)
          .filter(([, held]) => held !== null)
          .sort(([one], [other]) => (one < other ? -1 : 1)),
      )
    : value

/**
 * The same text for the same content, in whatever form the service keeps it: with the fields of a node in another
 * order, with or without those that are null, or with other line ends.
 */
export const comparableText = (content: Content) =>
  typeof content === 'string'
    ? content.replaceAll('\r\n', '\n')
    : withExactNumbers(JSON.stringify(content, inOneOrder))

/** Whether an answer of the service is what was sent to it. */
export const isContentOf = (answer: Content, sent: Content) =>
  // The texts are mostly the same, and much faster to compare.
  textOfContent(answer) === textOfContent(sent) || comparableText(answer) === comparableText(sent)
