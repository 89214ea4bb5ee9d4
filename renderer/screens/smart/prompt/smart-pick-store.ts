import {
  PICKER_PATH,
  type ElementData,
  type PickReply,
  type PickRequest,
  type SmartComponentAction,
} from '@common/picker-protocol'
import type { SmartCompPickMessage } from '@common/window-messages'
import { WINDOW_NAME } from '@common/windows'
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { listenTo, MENU_SIZE, OFF_SCREEN, sendAs } from '@/app/smart-pick-menu'
import { readPicked } from '@/automation/picking/ask-picker'
import { isElementData, webPathOf } from '@/automation/picking/element-data'
import { failureOf } from '@/automation/picking/picker-connection'
import { exchangeWithPicker, isAcknowledgement } from '@/automation/picking/picker-exchange'
import { createDeferred, shared, type Deferred } from '@/foundation/helpers/promises'
import { createTurns } from '@/foundation/helpers/turns'
import { t, type TextKey } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { message } from '@/foundation/page/feedback'
import { windowManager } from '@/foundation/platform/platform'
import { baseUrl } from '@/foundation/transport/env'
import { menuPositionOf } from './menu-position'

const MENU = WINDOW_NAME.SMART_COMP_PICK_MENU

/** An error in answer to these leaves the pick open. */
const limitOf: Partial<Record<SmartComponentAction, TextKey>> = {
  SMART_COMPONENT_PREVIOUS: 'smartCompPick.maxLevelReached',
  SMART_COMPONENT_NEXT: 'smartCompPick.minLevelReached',
}

interface OpenPick {
  /** What the engine has selected last. */
  element?: ElementData
  menuMade: Promise<unknown>
  /** The first selection may be there before the toolbar's page. */
  menuListens: Deferred<void>
  inTurn: ReturnType<typeof createTurns>
  stopListening(): void
  answer(picked?: ElementData): void
}

const openMenu = (onClose: () => void) =>
  windowManager.createWindow(
    {
      url: `${baseUrl}/smartcompickmenu.html`,
      title: t('smartComponentPick'),
      label: MENU,
      ...MENU_SIZE,
      x: OFF_SCREEN,
      y: OFF_SCREEN,
      alwaysOnTop: true,
      resizable: false,
      maximizable: false,
      decorations: false,
      fileDropEnabled: false,
      show: true,
      skipTaskbar: false,
    },
    onClose,
  )

/** One action on a connection of its own. Answers nothing when that is lost, or when no reply is due. */
function ask(action: SmartComponentAction, element?: ElementData): Promise<PickReply | undefined> {
  const request: PickRequest = {
    pick_sign: 'SMART_COMPONENT',
    pick_type: 'ELEMENT',
    data: JSON.stringify(element ?? null),
    smart_component_action: action,
  }
  return exchangeWithPicker(PICKER_PATH, request, {
    isAnswer: (reply) => !isAcknowledgement(reply),
    expectsNoReply: action === 'SMART_COMPONENT_END' || action === 'SMART_COMPONENT_CANCEL',
    onSent: () => action === 'SMART_COMPONENT_START' && void windowManager.hideWindow(),
  })
}

/** Picks a web element with a toolbar beside it, by which the user widens, narrows and accepts the selection. */
export const useSmartCompPickStore = defineStore('smartCompPickStore', () => {
  const open = shallowRef<OpenPick>()

  function end(pick: OpenPick, picked?: ElementData): void {
    if (open.value !== pick) return
    open.value = undefined
    pick.stopListening()
    sendAs('main', { type: 'hide-menu' })
    // A toolbar whose page is still loading hears nothing.
    void pick.menuMade.then(() => open.value ?? windowManager.closeWindow(MENU))
    void windowManager.showWindow()
    pick.answer(picked)
  }

  const tellMenu = (pick: OpenPick, said: SmartCompPickMessage['main']) =>
    void pick.menuListens.promise.then(() => open.value === pick && sendAs('main', said))

  const showError = (pick: OpenPick, text: TextKey) =>
    tellMenu(pick, { type: 'show-error-dialog', data: { errorMsg: t(text) } })

  function showMenu(pick: OpenPick): boolean {
    const data = menuPositionOf(pick.element && webPathOf(pick.element), devicePixelRatio || 1)
    if (data) tellMenu(pick, { type: 'show-menu', data })
    return Boolean(data)
  }

  async function select(pick: OpenPick, action: SmartComponentAction): Promise<void> {
    const reply = await ask(action, pick.element)
    if (open.value !== pick) return
    const limit = limitOf[action]
    if (reply?.key === 'error' && limit) return showError(pick, limit)
    if (reply?.key === 'error') void message.error(failureOf(reply))
    pick.element = reply?.key === 'success' ? readPicked(reply, isElementData) : undefined
    if (!pick.element) end(pick)
    else if (!showMenu(pick)) showError(pick, 'smartCompPick.onlyWebAutomation')
  }

  async function accept(pick: OpenPick): Promise<void> {
    await ask('SMART_COMPONENT_END', pick.element)
    end(pick, pick.element)
  }

  /** The picker hears of it first: a new pick would take its connection. */
  const cancel = shared(async () => {
    const pick = open.value
    if (!pick) return
    await ask('SMART_COMPONENT_CANCEL', pick.element)
    end(pick)
  })

  /** For a page or a toolbar that is gone. */
  function resetPick(): void {
    const pick = open.value
    if (!pick) return
    end(pick)
    void ask('SMART_COMPONENT_CANCEL', pick.element)
  }

  function obeyMenu(pick: OpenPick, { type }: SmartCompPickMessage[typeof MENU]): void {
    if (type === 'listening') return pick.menuListens.resolve()
    if (type === 'cancel') return void cancel()
    // Each click acts on the selection that the click before it has led to.
    void pick.inTurn(async () => {
      if (open.value !== pick) return
      if (type === 'zoom-in') await select(pick, 'SMART_COMPONENT_PREVIOUS')
      if (type === 'zoom-out') await select(pick, 'SMART_COMPONENT_NEXT')
      if (type === 'confirm') await accept(pick)
      if (type === 'error-dialog-confirm' && !showMenu(pick)) await select(pick, 'SMART_COMPONENT_START')
    })
  }

  /** Answers the accepted element; nothing when the pick was cancelled or has failed. */
  function startPick(): Promise<ElementData | undefined> {
    if (open.value) return Promise.resolve(undefined)
    return new Promise((answer) => {
      const abandon = () => open.value === pick && resetPick()
      const menuMade = openMenu(abandon).catch(() => {
        void message.error(t('pickElementFailed'))
        abandon()
      })
      const stopListening = listenTo(MENU, (said) => obeyMenu(pick, said))
      const pick: OpenPick = {
        menuMade,
        menuListens: createDeferred(),
        inTurn: createTurns(),
        stopListening,
        answer,
      }
      open.value = pick
      void pick.inTurn(() => select(pick, 'SMART_COMPONENT_START'))
    })
  }

  // The sign-in shows in this window, and nobody would hear the toolbar any more.
  onPageEvent('signingInAgain', resetPick)

  return { isPicking: computed(() => Boolean(open.value)), startPick, resetPick }
})
