export interface MenuEntry {
  /** Told apart by it where two may have one name. */
  key?: string
  name: string
  disabled?: boolean
  /** May reject: the failure of a request has been shown. */
  fn?: () => unknown
  children?: MenuEntry[]
}
