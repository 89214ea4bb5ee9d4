import type { SubWindowAnswer } from './run-protocol'

/** What each window may tell the main window: by sender, then by type, with the data that it carries. */
export interface WindowMessages {
  batch: { save: { elementId: string; name: string; robotId?: string; noEmit?: string }; close: object }
  record: { save: unknown; close: '' }
  userform: { userFormSave: SubWindowAnswer }
  multichat: { chatContentSave: SubWindowAnswer; aiDraftInsert: unknown }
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
