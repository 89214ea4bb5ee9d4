import type { Paged } from '@/foundation/transport/envelope'
import { http_default } from '@/foundation/transport/http'
import { envelopeOf, get, orEmptyPage, post, quiet, type PageQuery } from '../request'

export interface MailConnection {
  /** Accounts that were made elsewhere may name a service that the client doesn't offer. */
  emailService: string
  emailProtocol: 'IMAP' | 'POP3'
  enableSSL: boolean
  emailAccount: string
  authorizationCode: string
  /** These two count only for a server of the user's own. */
  emailServiceAddress?: string
  port?: string
}

export interface MailAccount extends Required<MailConnection> {
  resourceId: string
  mode?: string
}

export const getTaskMailList = (query: PageQuery) =>
  orEmptyPage(get<Paged<MailAccount> | null>('/api/robot/taskMail/page/list', query))
export const saveTaskMail = (account: MailAccount) => post('/api/robot/taskMail/save', account)
export const deleteTaskMail = (resourceId: string) => post('/api/robot/taskMail/delete', { resourceId })
/** Answers the envelope: its `data` is '1' once connected, else its `message` says why not. */
export const connectTaskMail = (connection: MailConnection) =>
  envelopeOf(http_default.post<string>('/api/robot/taskMail/connect', connection, quiet))
