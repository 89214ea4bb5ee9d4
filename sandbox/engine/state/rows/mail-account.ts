/** A mailbox that the trigger of a task can watch. Unlike other ids, the id is chosen by the client. */
export interface MailAccount {
  workspaceId: string
  emailService: string
  emailProtocol: string
  emailServiceAddress: string
  port: string
  enableSSL: boolean
  emailAccount: string
  sealedCode: string
}
