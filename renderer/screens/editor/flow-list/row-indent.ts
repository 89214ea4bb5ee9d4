/**
 * Width in pixels of the left column of a row, which contains the row number, the breakpoint and the button
 * to collapse a block.
 */
const GUTTER_WIDTH = 82
export const LEVEL_WIDTH = 25

export const getRowIndent = (level: number): string => `${GUTTER_WIDTH + (level - 1) * LEVEL_WIDTH}px`
