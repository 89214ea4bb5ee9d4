import { createWindowMessaging } from '@/foundation/platform/window-messaging'
import type { RecordAction } from './record-actions'

/**
 * The position of the mouse pointer on the screen, in device pixels. The menu of the recorder opens at this
 * position.
 */
export interface MenuPosition {
  x: number
  y: number
  isWeb?: boolean
}

/**
 * Messages between the window of the recorder and the window with its menu. The keys are the labels of the
 * windows that send the messages.
 */
export interface RecordMenuMessage {
  record: { type: 'show-menu'; data: MenuPosition } | { type: 'hide-menu'; data: '' }
  'record-menu':
    | { type: 'pause-pick' | 'resume-pick' | 'pause-record'; data: '' }
    | { type: 'click-action'; data: RecordAction }
}

export const { sendAs, listenTo } = createWindowMessaging<RecordMenuMessage>({
  record: 'record-menu',
  'record-menu': 'record',
})
