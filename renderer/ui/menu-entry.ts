export interface MenuEntry {
  /** Identifies the entry if several entries may have the same name. */
  key?: string
  name: string
  disabled?: boolean
  /**
   * Called when the user clicks the entry. If the function returns a promise that rejects, the user must
   * already know of the failure.
   */
  fn?: () => unknown
  children?: MenuEntry[]
}
