/** Width in pixels of the left column of a row, with the row number, a marker and the fold button. */
const GUTTER_WIDTH = 82
export const LEVEL_WIDTH = 25

export const getRowIndent = (level: number) => `${GUTTER_WIDTH + (level - 1) * LEVEL_WIDTH}px`
