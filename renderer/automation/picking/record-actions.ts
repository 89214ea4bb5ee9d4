import { t } from '@/foundation/i18n/i18n'

/**
 * The entries in the menu of the recorder, which records the user's steps on the screen. `get-element-info`,
 * `click` and `wait-element` are only the titles of submenus.
 */
export const recordActionMeta = {
  'get-element-info': { icon: 'get-element-text-web' },
  'get-element-text': { icon: 'get-element-text-web' },
  'get-element-code': { icon: 'get-element-text-web' },
  'get-element-link': { icon: 'get-element-text-web' },
  'get-element-attr': { icon: 'get-element-text-web' },
  input: { icon: 'fill-input-web' },
  'mouse-move': { icon: 'mouse-move' },
  click: { icon: 'click-element-web' },
  'click-left': { icon: 'click-element-web' },
  'click-left-right': { icon: 'click-element-web' },
  'click-right': { icon: 'click-element-web' },
  'wait-element': { icon: 'wait-element-web' },
  'wait-element-show': { icon: 'wait-element-web' },
  'wait-element-hide': { icon: 'wait-element-web' },
  snapshot: { icon: 'pick-element-screenshot-web' },
}

export type RecordAction = keyof typeof recordActionMeta

export const isRecordAction = (value: unknown): value is RecordAction =>
  typeof value === 'string' && Object.hasOwn(recordActionMeta, value)

export const getRecordActionLabel = (action: RecordAction): string => t(`recordActions.${action}`)

/**
 * The action that is inserted into the flow for a recorded step. Several steps can use the same kind of
 * action, with different values for its parameters.
 */
export interface RecordedAtom {
  key: string
  values?: Record<string, string>
}

type AtomMap = Partial<Record<RecordAction, RecordedAtom>>

const webRead = (get_type: string) => ({ key: 'BrowserElement.element_operation', values: { get_type } })
const webClick = (button_type: string) => ({ key: 'BrowserElement.click', values: { button_type } })
const webWait = (ele_status: string) => ({ key: 'BrowserElement.wait_element', values: { ele_status } })
const winClick = (click_button: string, click_type: string) => ({
  key: 'WinEle.click_element',
  values: { click_button, click_type },
})

export const webRecordAtomMap: AtomMap = {
  'get-element-text': webRead('getText'),
  'get-element-code': webRead('getHtml'),
  'get-element-link': webRead('getLink'),
  'get-element-attr': webRead('getAttribute'),
  input: { key: 'BrowserElement.input' },
  'mouse-move': { key: 'BrowserElement.hover_over' },
  'click-left': webClick('click'),
  'click-left-right': webClick('dbclick'),
  'click-right': webClick('right'),
  'wait-element-show': webWait('y'),
  'wait-element-hide': webWait('n'),
  snapshot: { key: 'BrowserElement.screenshot' },
}

export const winRecordAtomMap: AtomMap = {
  'get-element-text': { key: 'WinEle.get_element_text' },
  input: { key: 'WinEle.input_text_element' },
  'mouse-move': { key: 'WinEle.hover_element' },
  'click-left': winClick('left', 'click'),
  'click-left-right': winClick('left', 'double_click'),
  'click-right': winClick('right', 'click'),
  snapshot: { key: 'WinEle.screenshot_element' },
}

/**
 * A recorded step of the user. If the data of the element on the screen couldn't be read, only `action` is
 * defined.
 */
export interface RecordStep {
  action: RecordAction
  name?: string
  /** The data of the element on the screen, as JSON text. */
  pickInfo?: string
}
