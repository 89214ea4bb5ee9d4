/** The engine's two picker sockets: one for elements, points and recordings, one for images. */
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

/** A global variable of the robot, which the values of a path may name. */
export interface PickGlobal {
  varName: string
  varType?: string
  varValue?: string | null
}

export type PickRequest = {
  pick_sign: PickSign
  pick_type?: PickType
  /** The variable type of the parameter that asks, such as "WebPick". */
  pick_mode?: string
  /** The JSON text of an element's data, or empty. */
  data: string
  ext_data?: { global: readonly PickGlobal[] }
  record_action?: RecordAction
  smart_component_action?: SmartComponentAction
}

export type RecordReplyKey =
  'record_automic_start' | 'record_automic_draw_end' | 'record_start' | 'record_pause' | 'record_success'

export interface PickReply {
  key: 'success' | 'error' | 'cancel' | RecordReplyKey
  /** Always text: the JSON text of what was picked, or the message of an error. */
  data: string
  err_msg?: string
}

export type PlainValue = string | number | boolean

/** A text, or by its `type` the name of a variable. */
export interface PathPiece {
  type: string
  value: PlainValue | string[]
}

/** How every value of a path comes back from the path editor. */
export interface SpecialValue {
  rpa: 'special'
  value: PathPiece[]
}

export type PathValue = PlainValue | SpecialValue | null

/** Equal, wildcard, regular expression. */
export type MatchRule = 0 | 1 | 2
export type EditMode = 'visualization' | 'customization'
export type MatchType = 'onlyPosition' | 'scrollPosition'

/** The tag of the step at which a path enters a shadow root. */
export const SHADOW_TAG = '$shadow$'

export interface WebPathStep {
  tag: string
  value?: string
  checked?: boolean
  attrs?: { name: string; value?: PathValue; type?: MatchRule; checked?: boolean }[]
}

/** In device pixels. */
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
  /** Whether the steps find the element, or the locators. */
  checkType?: EditMode
  matchTypes?: MatchType[]
  similarCount?: number
  rect?: ScreenRect
  /** Of the element's window. */
  win_rect?: ScreenRect
  outerHTML?: string
  tag?: string
  text?: string
}

/** A step of a desktop path. Each further field is an attribute. */
export interface PathNode {
  tag_name: string
  checked?: boolean
  /** The attributes that take no part in matching. */
  disable_keys?: string[]
  [attribute: string]: PathValue | string[] | undefined
}

/** The element and its surroundings: bare base64 of PNGs when fresh, else stored paths, or empty. */
export interface Snapshots {
  self: string
  parent: string
}

/** What the picker has found. Further fields are the engine's, and are carried along. */
export interface ElementData {
  app: string
  /** "web" has a `WebPath`; "uia", "jab" and all others a list of nodes. */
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

/** A picture to be found on the screen; the `parent` is its anchor. */
export interface ImageData {
  version?: string | number
  type?: string
  app?: string
  path?: unknown
  picker_type?: string
  img?: Snapshots
  pos?: Partial<Record<'self_x' | 'self_y' | 'parent_x' | 'parent_y', Measure>>
  sr?: Record<'screen_w' | 'screen_h', Measure>
  /** The picker has chosen the anchor, not the user. */
  defaultAnchor?: boolean
  /** From 0 to 1; in requests only. */
  similarity?: number
}
