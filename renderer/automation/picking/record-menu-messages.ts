import { windowPair } from '@/foundation/platform/window-pair'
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
  'record-menu':
    | { type: 'pause-pick' | 'resume-pick' | 'pause-record'; data: '' }
    | { type: 'click-action'; data: RecordAction }
}

export const { sendAs, listenTo } = windowPair<RecordMenuMessage>({
  record: 'record-menu',
  'record-menu': 'record',
})
