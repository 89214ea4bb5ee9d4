/**
 * Paths of the engine's two sockets for picking: the first for elements, positions and
 * recordings, the second for images.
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

/** A global variable of the robot. Values in the path of an element may refer to such a variable. */
export interface PickGlobal {
  varName: string
  varType?: string
  varValue?: string | null
}

export type PickRequest = {
  pick_sign: PickSign
  pick_type?: PickType
  /** Variable type of the parameter for which the user picks something, such as "WebPick". */
  pick_mode?: string
  /** The data of an element as JSON, or an empty string. */
  data: string
  ext_data?: { global: readonly PickGlobal[] }
  record_action?: RecordAction
  smart_component_action?: SmartComponentAction
}

export type RecordReplyKey =
  'record_automic_start' | 'record_automic_draw_end' | 'record_start' | 'record_pause' | 'record_success'

export interface PickReply {
  key: 'success' | 'error' | 'cancel' | RecordReplyKey
  /** What was picked, as JSON. For an error, the error message. */
  data: string
  err_msg?: string
}

export type PlainValue = string | number | boolean

/** A part of a value. `type` tells whether this part is a text or the name of a variable. */
export interface PathPiece {
  type: string
  value: PlainValue | string[]
}

/** The path editor saves every value of a path in this format. */
export interface SpecialValue {
  rpa: 'special'
  value: PathPiece[]
}

export type PathValue = PlainValue | SpecialValue | null

/** How to compare an attribute: 0 exactly, 1 with wildcards, 2 with a regular expression. */
export type MatchRule = 0 | 1 | 2
export type EditMode = 'visualization' | 'customization'
export type MatchType = 'onlyPosition' | 'scrollPosition'

/** Tag of the step in a path that enters a shadow root. */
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
   * How to find the element: with the steps in `pathDirs` (`visualization`), or with `xpath` and
   * `cssSelector` (`customization`).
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
 * A step in the path of an element in a desktop program. All fields that aren't listed here
 * are attributes of the element.
 */
export interface PathNode {
  tag_name: string
  checked?: boolean
  /** Names of the attributes that are ignored when searching for the element. */
  disable_keys?: string[]
  [attribute: string]: PathValue | string[] | undefined
}

/**
 * Pictures of an element and of its surroundings. After picking, these are Base64-encoded PNG files without a
 * prefix; later, paths of stored files. Without a picture, the string is empty.
 */
export interface Snapshots {
  self: string
  parent: string
}

/** An element that the user has picked. The engine may add more fields, which must be kept. */
export interface ElementData {
  app: string
  /**
   * For "web", `path` is a `WebPath`. For all other types, such as "uia" and
   * "jab", it is a list of `PathNode`.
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
 * An image to search for on the screen. Fields with `parent` in their name describe its anchor: a second
 * image nearby, which makes the search unique.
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
  /** Whether the engine has chosen the anchor, and not the user. */
  defaultAnchor?: boolean
  /** Required similarity, from 0 to 1. Only used in requests to the engine. */
  similarity?: number
}
