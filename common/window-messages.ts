import type { SubWindowAnswer } from './run-protocol'

/** What each window may tell the main window: by sender, then by type, with the data that it carries. */
export interface WindowMessages {
  batch: { save: { elementId: string; name: string; robotId?: string; noEmit?: string }; close: object }
  record: { save: unknown; close: '' }
  userform: { userFormSave: SubWindowAnswer }
  multichat: { chatContentSave: SubWindowAnswer; aiDraftInsert: unknown }
  /** It stops its run by itself; the main window has only to know which. */
  logwin: { stop: { ws: string; title: string } }
}

type MessageFrom<From extends keyof WindowMessages> = {
  [Type in keyof WindowMessages[From]]: {
    from: From
    target?: string
    type: Type
    data: WindowMessages[From][Type]
  }
}[keyof WindowMessages[From]]

export type WindowMessage = { [From in keyof WindowMessages]: MessageFrom<From> }[keyof WindowMessages]

/** What the main window and the toolbar of a smart component's pick tell each other, by sender. */
export interface SmartCompPickMessage {
  main:
    | { type: 'show-menu'; data: { x: number; y: number } }
    | { type: 'show-error-dialog'; data: { errorMsg?: string } }
    | { type: 'hide-menu'; data?: undefined }
    /** Reserved: neither window sends or obeys them. */
    | { type: 'pause-pick' | 'resume-pick'; data?: undefined }
  'smart-comp-pick-menu': {
    /** `listening` comes first: what was said before it went unheard. */
    type: 'listening' | 'zoom-in' | 'zoom-out' | 'confirm' | 'cancel' | 'error-dialog-confirm'
    data: ''
  }
}
