import type { SubWindowAnswer } from './run-protocol'

/**
 * The messages that other windows can send to the main window. The outer keys are the sending windows, the
 * inner keys are the types of their messages. The values describe the data of each message.
 */
export interface WindowMessages {
  batch: { save: { elementId: string; name: string; robotId?: string; noEmit?: string }; close: object }
  record: { save: unknown; close: '' }
  userform: { userFormSave: SubWindowAnswer }
  multichat: { chatContentSave: SubWindowAnswer; aiDraftInsert: unknown }
  /**
   * The user has stopped a robot in the log window. `ws` is the address of the robot's WebSocket, by which
   * the main window recognises the robot.
   */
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
 * While the user selects an element for a smart component (written by a language model), a small toolbar is
 * shown in a window of its own. This interface lists the messages that the main window and the toolbar send
 * to each other. The keys are the senders.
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
     * The toolbar sends `listening` as soon as it can receive messages. Messages that the main window sends
     * earlier are lost.
     */
    type: 'listening' | 'zoom-in' | 'zoom-out' | 'confirm' | 'cancel' | 'error-dialog-confirm'
    data: ''
  }
}
