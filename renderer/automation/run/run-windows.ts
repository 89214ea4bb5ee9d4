import type { RunEvent, SubWindowReply } from '@common/run-protocol'
import { WINDOW_NAME, type SubWindowOptions } from '@common/windows'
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
  `${baseUrl}/${page}.html?${new URLSearchParams(query)}`

/** The window in which a robot asks its user; none for any other frame. */
export function windowAskedBy(event: RunEvent): (SubWindowOptions & { label: string }) | undefined {
  const { name, option = {}, params } = event.data
  if (event.key !== 'sub_window') return undefined
  const reply = JSON.stringify(replyTo(event))
  const label = `${name}-${generateUuid()}`
  const floating = { label, alwaysOnTop: true, position: 'center', skipTaskbar: true } as const
  if (name === WINDOW_NAME.MULTICHAT) {
    const url = pageAddress(name, { ...params, reply })
    return { ...floating, url, width: 800, height: 600, transparent: true }
  }
  if (name !== WINDOW_NAME.USERFORM) return undefined
  return {
    ...floating,
    url: pageAddress(name, { option: JSON.stringify(option), reply }),
    title: 'quorvix-window',
    width: 500,
    height: 400,
    resizable: false,
    transparent: false,
    // The form shows itself once it knows its size.
    show: false,
  }
}
