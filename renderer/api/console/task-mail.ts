import type { Paged } from '@/foundation/transport/envelope'
import { http_default } from '@/foundation/transport/http'
import { mapFailureToRequestError, get, resolveToPage, post, quiet, type PageQuery } from '../request'

export interface MailConnection {
  /**
   * The mail provider. If the mailbox was added with another program, this client may not know the provider.
   */
  emailService: string
  emailProtocol: 'IMAP' | 'POP3'
  enableSSL: boolean
  emailAccount: string
  authorizationCode: string
  /**
   * The address of the mail server. This field and `port` are only used if the user has entered a server
   * instead of choosing a provider.
   */
  emailServiceAddress?: string
  port?: string
}

export interface MailAccount extends Required<MailConnection> {
  resourceId: string
  mode?: string
}

export const getTaskMailList = (query: PageQuery) =>
  resolveToPage(get<Paged<MailAccount> | null>('/api/robot/taskMail/page/list', query))
export const saveTaskMail = (account: MailAccount) => post('/api/robot/taskMail/save', account)
export const deleteTaskMail = (resourceId: string) => post('/api/robot/taskMail/delete', { resourceId })
/**
 * Tests the connection to a mailbox. If the test is successful, the `data` of the response is '1'. Otherwise,
 * the `message` contains the reason.
 */
export const connectTaskMail = (connection: MailConnection) =>
  mapFailureToRequestError(http_default.post<string>('/api/robot/taskMail/connect', connection, quiet))
