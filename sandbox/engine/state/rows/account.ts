export interface Account {
  phone: string
  loginName: string
  /** The real name of the person. May be empty. */
  name: string
  passwordHash: string
  mustResetPassword: boolean
}
