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
import { listenTo, MENU_SIZE, OFF_SCREEN_POSITION, sendAs } from '@/app/smart-pick-menu'
import { parsePickResult } from '@/automation/picking/minimized-picker-request'
import { isElementData, getWebPath } from '@/automation/picking/element-data'
import { getPickerError } from '@/automation/picking/picker-connection'
import { sendPickerRequest, isAcknowledgement } from '@/automation/picking/picker-request'
import { createDeferred, shared, type Deferred } from '@/foundation/helpers/promises'
import { createRequestQueue } from '@/foundation/helpers/request-queue'
import { t, type TextKey } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { message } from '@/foundation/page/feedback'
import { windowManager } from '@/foundation/platform/platform'
import { baseUrl } from '@/foundation/transport/env'
import { getPickToolbarPosition } from './pick-toolbar-position'

const MENU = WINDOW_NAME.SMART_COMP_PICK_MENU

/**
 * Messages for the case that the user wants to select a larger or smaller element of the web page, but there
 * is none. The user can then continue the selection.
 */
const limitMessages: Partial<Record<SmartComponentAction, TextKey>> = {
  SMART_COMPONENT_PREVIOUS: 'smartCompPick.maxLevelReached',
  SMART_COMPONENT_NEXT: 'smartCompPick.minLevelReached',
}

interface OpenPick {
  /** The element that is currently selected. The user may still choose a larger or smaller one. */
  element?: ElementData
  toolbarOpened: Promise<unknown>
  /**
   * Resolves when the toolbar for changing the selection has loaded. Until then, the toolbar can't receive
   * messages.
   */
  toolbarReady: Deferred<void>
  enqueue: ReturnType<typeof createRequestQueue>
  stopListening(): void
  resolve(picked?: ElementData): void
}

const openMenu = (onClose: () => void) =>
  windowManager.createWindow(
    {
      url: `${baseUrl}/smartcompickmenu.html`,
      title: t('smartComponentPick'),
      label: MENU,
      ...MENU_SIZE,
      x: OFF_SCREEN_POSITION,
      y: OFF_SCREEN_POSITION,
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

/**
 * Sends a command to the element picker of the engine, on a new connection. Resolves to undefined if the
 * connection is lost, or if the picker doesn't respond to this command.
 */
function sendAction(action: SmartComponentAction, element?: ElementData): Promise<PickReply | undefined> {
  const request: PickRequest = {
    pick_sign: 'SMART_COMPONENT',
    pick_type: 'ELEMENT',
    data: JSON.stringify(element ?? null),
    smart_component_action: action,
  }
  return sendPickerRequest(PICKER_PATH, request, {
    isResult: (reply) => !isAcknowledgement(reply),
    expectsNoReply: action === 'SMART_COMPONENT_END' || action === 'SMART_COMPONENT_CANCEL',
    onSent: () => action === 'SMART_COMPONENT_START' && void windowManager.hideWindow(),
  })
}

/**
 * Lets the user select an element of a web page for a question to the language model. A toolbar beside the
 * element has buttons to enlarge, reduce and confirm the selection.
 */
export const useSmartCompPickStore = defineStore('smartCompPickStore', () => {
  const currentPick = shallowRef<OpenPick>()

  function end(pick: OpenPick, picked?: ElementData): void {
    if (currentPick.value !== pick) return
    currentPick.value = undefined
    pick.stopListening()
    sendAs('main', { type: 'hide-menu' })
    // Also close the window of the toolbar from here. If the window is still loading, it doesn't receive the
    // message `hide-menu`.
    void pick.toolbarOpened.then(() => currentPick.value ?? windowManager.closeWindow(MENU))
    void windowManager.showWindow()
    pick.resolve(picked)
  }

  const sendToToolbar = (pick: OpenPick, menuMessage: SmartCompPickMessage['main']) =>
    void pick.toolbarReady.promise.then(() => currentPick.value === pick && sendAs('main', menuMessage))

  const showError = (pick: OpenPick, text: TextKey) =>
    sendToToolbar(pick, { type: 'show-error-dialog', data: { errorMsg: t(text) } })

  function showMenu(pick: OpenPick): boolean {
    const data = getPickToolbarPosition(pick.element && getWebPath(pick.element), devicePixelRatio || 1)
    if (data) sendToToolbar(pick, { type: 'show-menu', data })
    return Boolean(data)
  }

  async function select(pick: OpenPick, action: SmartComponentAction): Promise<void> {
    const reply = await sendAction(action, pick.element)
    if (currentPick.value !== pick) return
    const limitMessage = limitMessages[action]
    if (reply?.key === 'error' && limitMessage) return showError(pick, limitMessage)
    if (reply?.key === 'error') void message.error(getPickerError(reply))
    pick.element = reply?.key === 'success' ? parsePickResult(reply, isElementData) : undefined
    if (!pick.element) end(pick)
    else if (!showMenu(pick)) showError(pick, 'smartCompPick.onlyWebAutomation')
  }

  async function accept(pick: OpenPick): Promise<void> {
    await sendAction('SMART_COMPONENT_END', pick.element)
    end(pick, pick.element)
  }

  /**
   * Cancels the selection at the user's request. Ends it only after this command was sent to the engine,
   * because the next selection would close the connection of the command. If the engine is still enlarging or
   * reducing the selection, it ends earlier, because the command closes the connection of that request.
   */
  const cancel = shared(async () => {
    const pick = currentPick.value
    if (!pick) return
    await sendAction('SMART_COMPONENT_CANCEL', pick.element)
    end(pick)
  })

  /** Cancels the selection because the page or the toolbar was closed. */
  function resetPick(): void {
    const pick = currentPick.value
    if (!pick) return
    end(pick)
    void sendAction('SMART_COMPONENT_CANCEL', pick.element)
  }

  function handleToolbarMessage(pick: OpenPick, { type }: SmartCompPickMessage[typeof MENU]): void {
    if (type === 'listening') return pick.toolbarReady.resolve()
    if (type === 'cancel') return void cancel()
    // Process the clicks in the toolbar one after another, because each click changes the selection that the
    // previous click has created.
    void pick.enqueue(async () => {
      if (currentPick.value !== pick) return
      if (type === 'zoom-in') await select(pick, 'SMART_COMPONENT_PREVIOUS')
      if (type === 'zoom-out') await select(pick, 'SMART_COMPONENT_NEXT')
      if (type === 'confirm') await accept(pick)
      if (type === 'error-dialog-confirm' && !showMenu(pick)) await select(pick, 'SMART_COMPONENT_START')
    })
  }

  /**
   * Lets the user select an element on the screen. Resolves to the element that the user has confirmed, or to
   * undefined if the selection was cancelled or has failed.
   */
  function startPick(): Promise<ElementData | undefined> {
    if (currentPick.value) return Promise.resolve(undefined)
    return new Promise((resolve) => {
      const abandon = () => currentPick.value === pick && resetPick()
      const toolbarOpened = openMenu(abandon).catch(() => {
        void message.error(t('pickElementFailed'))
        abandon()
      })
      const stopListening = listenTo(MENU, (menuMessage) => handleToolbarMessage(pick, menuMessage))
      const pick: OpenPick = {
        toolbarOpened,
        toolbarReady: createDeferred(),
        enqueue: createRequestQueue(),
        stopListening,
        resolve,
      }
      currentPick.value = pick
      void pick.enqueue(() => select(pick, 'SMART_COMPONENT_START'))
    })
  }

  // When the session expires, the sign-in page replaces this page. Cancel the selection, because this page
  // can't react to the toolbar any more.
  onPageEvent('signingInAgain', resetPick)

  return { isPicking: computed(() => Boolean(currentPick.value)), startPick, resetPick }
})
