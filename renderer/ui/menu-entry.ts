export interface MenuEntry {
  /** Identifies the menu entry. Only needed if several entries of a menu may have the same name. */
  key?: string
  name: string
  disabled?: boolean
  /**
   * Called when the user clicks the menu entry. If this fails, the function itself has to inform the user.
   */
  fn?: () => unknown
  children?: MenuEntry[]
}
