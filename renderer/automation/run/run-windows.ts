import type { RunEvent, SubWindowReply } from '@common/run-protocol'
import { FORM_WIDTH, WINDOW_NAME, type SubWindowOptions } from '@common/windows'
import { dropNulls } from '@/foundation/helpers/drop-nulls'
import { generateUuid } from '@/foundation/helpers/ids'
import { baseUrl } from '@/foundation/transport/env'

export const replyTo = ({ key, channel, event_id, uuid, send_uuid }: RunEvent): SubWindowReply => ({
  key,
  channel,
  reply_event_id: event_id,
  uuid: send_uuid,
  send_uuid: uuid,
})

/** Tells one question from all others. */
export const questionOf = ({ reply_event_id, uuid, send_uuid }: SubWindowReply) =>
  JSON.stringify([reply_event_id, uuid, send_uuid])

export const pageAddress = (page: string, query: Record<string, string> = {}) =>
  `${baseUrl}/${page}.html?${new URLSearchParams(dropNulls({ ...query }))}`

const floating = (name: string) =>
  ({ label: `${name}-${generateUuid()}`, alwaysOnTop: true, position: 'center', skipTaskbar: true }) as const

export const chatWindow = (query: Record<string, string>) => ({
  ...floating(WINDOW_NAME.MULTICHAT),
  url: pageAddress(WINDOW_NAME.MULTICHAT, query),
  width: 800,
  height: 600,
})

/** What nobody here has started leaves the keyboard to whoever types. */
export const UNASKED = { unasked: '1' }

/** The window in which a robot asks its user; none for any other frame. */
export function windowAskedBy(
  event: RunEvent,
  isUnasked = false,
): (SubWindowOptions & { label: string }) | undefined {
  const { name, option = {}, params } = event.data
  if (event.key !== 'sub_window') return undefined
  const query = { reply: JSON.stringify(replyTo(event)), ...(isUnasked && UNASKED) }
  if (name === WINDOW_NAME.MULTICHAT) return chatWindow({ ...params, ...query })
  if (name !== WINDOW_NAME.USERFORM) return undefined
  // Behind the # there is room for long texts: no server refuses them, and no request repeats them.
  const question = new URLSearchParams({ option: JSON.stringify(option) })
  return {
    ...floating(name),
    url: `${pageAddress(name, query)}#${question}`,
    title: 'quorvix-window',
    width: FORM_WIDTH,
    height: 400,
    resizable: false,
    // The form shows itself once it knows its size.
    show: false,
  }
}
