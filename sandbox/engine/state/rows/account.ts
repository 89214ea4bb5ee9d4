export interface Account {
  phone: string
  loginName: string
  /** The person's; may be empty. */
  name: string
  passwordHash: string
  mustResetPassword: boolean
}
