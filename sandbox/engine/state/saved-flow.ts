/** A value is its pieces one after another: texts, variables, Python expressions, elements. */
export interface Piece {
  type: string
  value: string
  /** The id of an element. */
  data?: string
}

export interface SavedField {
  key: string
  value: unknown
}

/** One row of a process, as the editor saves it. */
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
