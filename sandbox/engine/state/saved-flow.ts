/**
 * A part of a parameter's value. A value is a list of pieces, such as texts, variables, Python expressions
 * and elements.
 */
export interface Piece {
  type: string
  value: string
  /** The id of the element, if the piece is an element. */
  data?: string
}

export interface SavedField {
  key: string
  value: unknown
}

/** A node of a flow, as the editor saves it. */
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
