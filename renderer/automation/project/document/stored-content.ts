import { isPlainObject } from 'es-toolkit'
import type { SavedNode } from '@/automation/flow/flow-node'
import { quoteLongNumbers } from '@/foundation/transport/exact-numbers'

export type Content = readonly SavedNode[] | string

/** Converts the actions of a flow or the code of a Python module to the text that is sent to the server. */
export const convertContentToText = (content: Content): string =>
  typeof content === 'string' ? content : JSON.stringify(content)

const normalizeFields = (_key: string, value: unknown) =>
  isPlainObject(value)
    ? Object.fromEntries(
        Object.entries(value)
          .filter(([, fieldValue]) => fieldValue !== null)
          .sort(([firstName], [secondName]) => (firstName < secondName ? -1 : 1)),
      )
    : value

/**
 * Converts a flow or the code of a Python module to a text for comparisons. The server may change the order
 * of fields and the line breaks, and add or remove fields that are null. The text is the same nevertheless.
 */
export const convertToComparableText = (content: Content): string =>
  typeof content === 'string'
    ? content.replaceAll('\r\n', '\n')
    : quoteLongNumbers(JSON.stringify(content, normalizeFields))

/** Whether the server has returned the same content that was sent to it before. */
export const isSameContent = (response: Content, sent: Content) =>
  // First compare the texts as they are sent. They are usually identical, and the conversion to texts for
  // comparisons takes much longer.
  convertContentToText(response) === convertContentToText(sent) ||
  convertToComparableText(response) === convertToComparableText(sent)
