/** The label of each kind of window. A page uses the label to send a message to another window. */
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

/**
 * Label of the chat window in which a language model proposes actions for the flow that is open in the
 * editor.
 */
export const DRAFT_CHAT = `${WINDOW_NAME.MULTICHAT}-draft`

/**
 * Width of the windows in which a running robot shows a form to the user. It doesn't depend on the content of
 * the form.
 */
export const FORM_WIDTH = 500

export type WindowPosition = WindowCorner | 'top_center' | 'center' | 'right_center'

/**
 * A corner of the screen or of a window. If a corner is given when a window is resized,
 * that corner keeps its position.
 */
export type WindowCorner = 'left_top' | 'right_top' | 'left_bottom' | 'right_bottom'

/** The options with which a page can open another window. */
export interface SubWindowOptions {
  url: string
  label?: string
  title?: string
  width?: number
  height?: number
  position?: WindowPosition
  /** Distance from the right edge of the screen. Only used for the position `right_center`. */
  offset?: number
  x?: number
  y?: number
  /** If this is false, the window stays hidden until its page shows it. */
  show?: boolean
  alwaysOnTop?: boolean
  resizable?: boolean
  maximizable?: boolean
  /**
   * Whether the desktop is visible behind the empty parts of the window. Only use this if the page doesn't
   * fill the window: Windows sometimes fails to display transparent windows.
   */
  transparent?: boolean
  skipTaskbar?: boolean
  /** Pages set `decorations` and `fileDropEnabled`, but these two options have no effect. */
  decorations?: boolean
  fileDropEnabled?: boolean
}

/**
 * A message from one window to another. `target` is the label of the receiving window. If no open window has
 * this label, the main window receives the message.
 */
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
