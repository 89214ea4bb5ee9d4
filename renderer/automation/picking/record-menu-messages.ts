import type { W2WMessage } from '@common/windows'
import { windowManager } from '@/foundation/platform/platform'
import { listenToShell } from '@/foundation/platform/shell-events'
import type { RecordAction } from './record-actions'

/** The pointer's place on the screen, in device pixels. */
export interface MenuPlace {
  x: number
  y: number
  isWeb?: boolean
}

/** What the recorder and its floating menu tell each other, by sender. */
export interface RecordMenuMessage {
  record: { type: 'show-menu'; data: MenuPlace } | { type: 'hide-menu'; data: '' }
  'record-menu': { type: 'pause-pick' | 'resume-pick'; data: '' } | { type: 'click-action'; data: RecordAction }
}

type Sender = keyof RecordMenuMessage

const receiverOf = { record: 'record-menu', 'record-menu': 'record' }

export function sendAs<From extends Sender>(from: From, said: RecordMenuMessage[From]): void {
  void windowManager.emitTo({ from, target: receiverOf[from], ...said })
}

/** Until the calling scope ends. */
export function listenTo<From extends Sender>(from: From, hear: (said: RecordMenuMessage[From]) => void): void {
  // The shell lets a window speak under its own name alone.
  const isFromThere = (sent: W2WMessage): sent is W2WMessage & RecordMenuMessage[From] =>
    sent.from === from && sent.target === receiverOf[from]
  listenToShell('w2w', (sent) => isFromThere(sent) && hear(sent))
}
