/**
 * Paths of the two WebSockets through which the engine lets the user select something on the screen: the
 * first for elements and positions, and for recording the user's clicks, the second for images.
 */
export const PICKER_PATH = 'picker/picker'
export const CV_PICKER_PATH = 'cv_picker/picker'
export type PickerPath = typeof PICKER_PATH | typeof CV_PICKER_PATH

export type PickSign =
  'START' | 'VALIDATE' | 'DESIGNATE' | 'GAIN' | 'HIGHLIGHT' | 'RECORD' | 'SMART_COMPONENT'
export type PickType = 'ELEMENT' | 'SIMILAR' | 'CV' | 'WINDOW' | 'POINT' | 'BATCH'

export type RecordAction =
  | 'RECORD_LISTENING'
  | 'RECORD_START'
  | 'RECORD_PAUSE'
  | 'RECORD_END'
  | 'RECORD_AUTOMIC_HOVER_START'
  | 'RECORD_AUTOMIC_HOVER_END'
  | 'RECORD_AUTOMIC_END'

export type SmartComponentAction = `SMART_COMPONENT_${'START' | 'PREVIOUS' | 'NEXT' | 'END' | 'CANCEL'}`

/**
 * A global variable of the robot. The engine needs its value if the description of an element contains this
 * variable.
 */
export interface PickGlobal {
  varName: string
  varType?: string
  varValue?: string | null
}

export type PickRequest = {
  pick_sign: PickSign
  pick_type?: PickType
  /** The kind of element that the user has to select, such as "WebPick" for an element of a web page. */
  pick_mode?: string
  /** The element that the request is about, as JSON. An empty string if the user selects a new element. */
  data: string
  ext_data?: { global: readonly PickGlobal[] }
  record_action?: RecordAction
  smart_component_action?: SmartComponentAction
}

export type RecordReplyKey =
  'record_automic_start' | 'record_automic_draw_end' | 'record_start' | 'record_pause' | 'record_success'

export interface PickReply {
  key: 'success' | 'error' | 'cancel' | RecordReplyKey
  /**
   * What the user has selected on the screen, as JSON. If the request has failed, this may be an error
   * message.
   */
  data: string
  err_msg?: string
}

export type PlainValue = string | number | boolean

/**
 * A part of a value that is composed of texts and variables. `type` says whether this part is a text or the
 * name of a variable.
 */
export interface PathPiece {
  type: string
  value: PlainValue | string[]
}

/**
 * A value that is composed of texts and variables. The dialog for editing an element saves all values in this
 * format.
 */
export interface SpecialValue {
  rpa: 'special'
  value: PathPiece[]
}

export type PathValue = PlainValue | SpecialValue | null

/** How to compare an attribute of an element: 0 exactly, 1 with wildcards, 2 with a regular expression. */
export type MatchRule = 0 | 1 | 2
export type EditMode = 'visualization' | 'customization'
export type MatchType = 'onlyPosition' | 'scrollPosition'

/**
 * The path to an element of a web page is a list of HTML tags. If the element is inside a shadow root, the
 * list contains this text at the position of the shadow root.
 */
export const SHADOW_TAG = '$shadow$'

export interface WebPathStep {
  tag: string
  value?: string
  checked?: boolean
  attrs?: { name: string; value?: PathValue; type?: MatchRule; checked?: boolean }[]
}

/** Edges of a rectangle on the screen, in physical pixels. */
export interface ScreenRect {
  y: number
  right: number
  bottom: number
}

export interface WebPath {
  pathDirs?: WebPathStep[]
  url?: PathValue
  xpath?: PathValue
  cssSelector?: PathValue
  iframeXpath?: PathValue
  shadowRoot?: boolean
  isFrame?: boolean
  /**
   * How to find the element on the web page: with the steps in `pathDirs` (`visualization`), or with `xpath`
   * and `cssSelector` (`customization`).
   */
  checkType?: EditMode
  matchTypes?: MatchType[]
  similarCount?: number
  rect?: ScreenRect
  /** Edges of the window that contains the element. */
  win_rect?: ScreenRect
  outerHTML?: string
  tag?: string
  text?: string
}

/**
 * The path to an element of a desktop program lists the controls around the element. This is one of these
 * controls. All fields that aren't listed here are attributes of the control.
 */
export interface PathNode {
  tag_name: string
  checked?: boolean
  /** Names of the attributes that the engine ignores when it searches for the element. */
  disable_keys?: string[]
  [attribute: string]: PathValue | string[] | undefined
}

/**
 * Pictures of an element (`self`) and of its surroundings (`parent`). Directly after the user has selected
 * the element, these are Base64-encoded PNG files. In a saved element, these are the paths of image files. An
 * empty string means that there is no picture.
 */
export interface Snapshots {
  self: string
  parent: string
}

/**
 * An element that the user has selected on the screen. The engine may add fields that aren't listed here. The
 * client has to save them, too.
 */
export interface ElementData {
  app: string
  /**
   * How the engine finds the element: "web" for an element of a web page, or the name of a technique for
   * desktop programs, such as "uia". `path` is a `WebPath` for "web", and a list of `PathNode` otherwise.
   */
  type: string
  version?: string | number
  path?: WebPath | PathNode[]
  picker_type?: string
  similar_count?: number
  img?: Snapshots
}

type Measure = number | string

export interface PointData {
  point: { x: Measure; y: Measure }
  picker_type?: string
}

/**
 * An image that a robot searches for on the screen. If the image appears several times, a second image
 * nearby, the anchor, makes the search unique. Fields with `parent` in their name describe the anchor.
 */
export interface ImageData {
  version?: string | number
  type?: string
  app?: string
  path?: unknown
  picker_type?: string
  img?: Snapshots
  pos?: Partial<Record<'self_x' | 'self_y' | 'parent_x' | 'parent_y', Measure>>
  sr?: Record<'screen_w' | 'screen_h', Measure>
  /**
   * The anchor is a second image, which makes the search for the first one unique. True if the engine has
   * chosen the anchor, false if the user has.
   */
  defaultAnchor?: boolean
  /**
   * How similar a part of the screen must be to the image, from 0 to 1. Only sent to the engine, never saved.
   */
  similarity?: number
}
