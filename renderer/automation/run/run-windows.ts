import type { RunEvent, SubWindowReply } from '@common/run-protocol'
import { FORM_WIDTH, WINDOW_NAME, type SubWindowOptions } from '@common/windows'
import { removeNullFields } from '@/foundation/helpers/remove-null-fields'
import { generateUuid } from '@/foundation/helpers/ids'
import { baseUrl } from '@/foundation/transport/env'

export const getReplyFields = ({ key, channel, event_id, uuid, send_uuid }: RunEvent): SubWindowReply => ({
  key,
  channel,
  reply_event_id: event_id,
  uuid: send_uuid,
  send_uuid: uuid,
})

/** Returns the id of a question that a running robot has asked the user. */
export const getQuestionId = ({ reply_event_id, uuid, send_uuid }: SubWindowReply) =>
  JSON.stringify([reply_event_id, uuid, send_uuid])

export const getPageUrl = (page: string, query: Record<string, string> = {}) =>
  `${baseUrl}/${page}.html?${new URLSearchParams(removeNullFields({ ...query }))}`

const floatingWindow = (name: string) =>
  ({ label: `${name}-${generateUuid()}`, alwaysOnTop: true, position: 'center', skipTaskbar: true }) as const

export const getChatWindowOptions = (urlQuery: Record<string, string>) => ({
  ...floatingWindow(WINDOW_NAME.MULTICHAT),
  url: getPageUrl(WINDOW_NAME.MULTICHAT, urlQuery),
  width: 800,
  height: 600,
})

/**
 * Query parameter for windows that the user hasn't opened. Such a window doesn't take the keyboard focus,
 * because the user may be typing in another window.
 */
export const UNPROMPTED_QUERY = { unasked: '1' }

/**
 * A running robot can ask the user something in a form or chat window. Returns the options for opening this
 * window, or undefined if the event doesn't request one.
 */
export function getRequestedWindowOptions(
  event: RunEvent,
  isStartedByEngine = false,
): (SubWindowOptions & { label: string }) | undefined {
  const { name, option = {}, params } = event.data
  if (event.key !== 'sub_window') return undefined
  const query = { reply: JSON.stringify(getReplyFields(event)), ...(isStartedByEngine && UNPROMPTED_QUERY) }
  if (name === WINDOW_NAME.MULTICHAT) return getChatWindowOptions({ ...params, ...query })
  if (name !== WINDOW_NAME.USERFORM) return undefined
  // Put the content of the form behind the `#` of the address, because the browser doesn't send this part to
  // the server. The server may refuse long addresses.
  const question = new URLSearchParams({ option: JSON.stringify(option) })
  return {
    ...floatingWindow(name),
    url: `${getPageUrl(name, query)}#${question}`,
    title: 'quorvix-window',
    width: FORM_WIDTH,
    height: 400,
    resizable: false,
    // The window stays hidden until its page has adapted the size of the window to the form.
    show: false,
  }
}
