import type { SmartCompPickMessage } from '@common/window-messages'
import { createWindowMessaging } from '@/foundation/platform/window-messaging'

export const MENU_SIZE = { width: 160, height: 40 }
/**
 * Position outside the screen. The toolbar of the element picker is moved there while the user hasn't
 * selected an element yet.
 */
export const OFF_SCREEN_POSITION = -999

export const { sendAs, listenTo } = createWindowMessaging<SmartCompPickMessage>({
  main: 'smart-comp-pick-menu',
  'smart-comp-pick-menu': 'main',
})
