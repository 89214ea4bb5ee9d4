/** A mailbox. When a mail arrives there, a task can start its robots. */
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
