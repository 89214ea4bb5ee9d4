/**
 * A named password, stored only in sealed form; the row names no workspace.
 */
export interface Credential {
  name: string
  sealedPassword: string
}
