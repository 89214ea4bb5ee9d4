export interface Account {
  phone: string
  loginName: string
  /** The real name of the user. May be empty. */
  name: string
  passwordHash: string
  mustResetPassword: boolean
}
