/**
 * One part of a parameter's value, such as a text, a variable, a Python expression or an element. A value can
 * consist of several parts.
 */
export interface Piece {
  type: string
  value: string
  /** Only for elements: the id of the element. */
  data?: string
}

export interface SavedField {
  key: string
  value: unknown
}

/** An action of a flow, in the format in which the editor saves it. */
export interface SavedNode {
  key: string
  version: string | number
  id: string
  alias: string
  inputList: SavedField[]
  outputList: SavedField[]
  advanced: SavedField[]
  exception: SavedField[]
  disabled?: boolean
  breakpoint?: boolean
}
