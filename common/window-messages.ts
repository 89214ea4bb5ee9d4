import type { SubWindowAnswer } from './run-protocol'

/** Messages of the sub-windows to the main window, by sender and type, with their data. */
export interface WindowMessages {
  batch: { save: { elementId: string; name: string; robotId?: string; noEmit?: string }; close: object }
  record: { save: unknown; close: '' }
  userform: { userFormSave: SubWindowAnswer }
  multichat: { chatContentSave: SubWindowAnswer; aiDraftInsert: unknown }
  /** The log window has stopped its run. The main window only has to know which run that was. */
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

/**
 * Messages between the main window and the toolbar for picking an element in a smart component, by sender.
 */
export interface SmartCompPickMessage {
  main:
    | { type: 'show-menu'; data: { x: number; y: number } }
    | { type: 'show-error-dialog'; data: { errorMsg?: string } }
    | { type: 'hide-menu'; data?: undefined }
    /** Reserved: no window sends these messages or reacts to them. */
    | { type: 'pause-pick' | 'resume-pick'; data?: undefined }
  'smart-comp-pick-menu': {
    /**
     * The toolbar sends `listening` when its page is ready. Messages that the main
     * window sends earlier are lost.
     */
    type: 'listening' | 'zoom-in' | 'zoom-out' | 'confirm' | 'cancel' | 'error-dialog-confirm'
    data: ''
  }
}
