export interface MenuEntry {
  label: string
  /** May reject: the failure of a request has been shown. */
  run?: () => unknown
  disabled?: boolean
  children?: MenuEntry[]
}
