import type { SmartCompPickMessage } from '@common/window-messages'
import { createWindowMessaging } from '@/foundation/platform/window-messaging'

export const MENU_SIZE = { width: 160, height: 40 }
/** While no element is selected, the toolbar for picking is moved to this position outside the screen. */
export const OFF_SCREEN_POSITION = -999

export const { sendAs, listenTo } = createWindowMessaging<SmartCompPickMessage>({
  main: 'smart-comp-pick-menu',
  'smart-comp-pick-menu': 'main',
})
