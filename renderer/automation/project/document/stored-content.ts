import { isPlainObject } from 'es-toolkit'
import type { SavedNode } from '@/automation/flow/flow-node'
import { quoteLongNumbers } from '@/foundation/transport/exact-numbers'

export type Content = readonly SavedNode[] | string

/** Converts the nodes of a process or the code of a module to the text that is sent to the service. */
export const convertContentToText = (content: Content) =>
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
 * Converts content to a text that can be compared. The service may change the order of fields, add or remove
 * fields that are null, and change line breaks. These differences don't affect the returned text.
 */
export const convertToComparableText = (content: Content) =>
  typeof content === 'string'
    ? content.replaceAll('\r\n', '\n')
    : quoteLongNumbers(JSON.stringify(content, normalizeFields))

/** Returns whether the content in a response is the same that was sent to the service. */
export const isSameContent = (response: Content, sent: Content) =>
  // First compare the original texts. They are usually identical, and creating comparable texts takes much
  // longer.
  convertContentToText(response) === convertContentToText(sent) ||
  convertToComparableText(response) === convertToComparableText(sent)
