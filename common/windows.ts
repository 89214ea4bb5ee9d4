/** The label of each kind of window. */
export const WINDOW_NAME = {
  MAIN: 'main',
  BATCH: 'batch',
  RECORD: 'record',
  RECORD_MENU: 'record-menu',
  SMART_COMP_PICK_MENU: 'smart-comp-pick-menu',
  LOGWIN: 'logwin',
  MULTICHAT: 'multichat',
  USERFORM: 'userform',
} as const

/** The chats in which the editor has atoms drafted. */
export const DRAFT_CHAT = `${WINDOW_NAME.MULTICHAT}-draft`

/** A robot's form is as wide as this, whatever it holds. */
export const FORM_WIDTH = 500

export type WindowPosition = WindowCorner | 'top_center' | 'center' | 'right_center'

/** In it a window stays where it is while its size changes. */
export type WindowCorner = 'left_top' | 'right_top' | 'left_bottom' | 'right_bottom'

/** What a page asks for when it opens another window. */
export interface SubWindowOptions {
  url: string
  label?: string
  title?: string
  width?: number
  height?: number
  position?: WindowPosition
  /** Distance from the right edge, for `right_center`. */
  offset?: number
  x?: number
  y?: number
  /** False keeps the window hidden until its page shows it. */
  show?: boolean
  alwaysOnTop?: boolean
  resizable?: boolean
  maximizable?: boolean
  /** For a page that leaves part of its window free: Windows may lose such a window from sight. */
  transparent?: boolean
  skipTaskbar?: boolean
  /** Pages send these two; no window system here knows them. */
  decorations?: boolean
  fileDropEnabled?: boolean
}

/** A message from one window to another; without a known target it goes to the main window. */
export interface W2WMessage {
  from: string
  target?: string
  type: string
  data?: unknown
}

export interface WorkArea {
  x: number
  y: number
  width: number
  height: number
}
