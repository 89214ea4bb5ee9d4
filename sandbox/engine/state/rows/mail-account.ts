/** A mailbox that a task may watch. Its id is the one that the client has made. */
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
