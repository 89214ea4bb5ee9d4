/** Number, mark and fold button. */
const GUTTER_WIDTH = 82
export const LEVEL_WIDTH = 25

export const indentOf = (level: number) => `${GUTTER_WIDTH + (level - 1) * LEVEL_WIDTH}px`
