import { PICKER_PATH, type PickReply, type PickRequest } from '@common/picker-protocol'
import { useManualRefHistory } from '@vueuse/core'
import { isPlainObject } from 'es-toolkit'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { connectToPicker, type PickerConnection } from '@/automation/picking/picker-connection'
import type { RecordAction, RecordStep } from '@/automation/picking/record-actions'
import { sendAs, type RecordMenuMessage } from '@/automation/picking/record-menu-messages'
import { parseJson } from '@/foundation/helpers/parse-json'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/ui'
import { createRecordedStep } from './recorded-step'

const UNDO_STEPS = 100

const menuCommands = {
  'pause-pick': 'RECORD_AUTOMIC_HOVER_START',
  'resume-pick': 'RECORD_AUTOMIC_HOVER_END',
  'pause-record': 'RECORD_PAUSE',
} as const

function showMenu(data: string): void {
  const pointer = parseJson(data)
  if (!isPlainObject(pointer) || pointer.mouse_x == null || pointer.mouse_y == null) return
  const isWeb = (pointer.domain ?? 'web') === 'web'
  sendAs('record', { type: 'show-menu', data: { x: pointer.mouse_x, y: pointer.mouse_y, isWeb } })
}

const hideMenu = () => sendAs('record', { type: 'hide-menu', data: '' })
const showUnavailable = () => void message.error(t('rpaPickerUnavailable'))

export const useRecordStore = defineStore('record', () => {
  const isRecording = ref(false)
  const list = shallowRef<readonly RecordStep[]>([])
  const { commit, undo, redo, canUndo, canRedo } = useManualRefHistory(list, { capacity: UNDO_STEPS })

  let connection: PickerConnection | undefined
  /**
   * The kind of step that the user has chosen in the menu, such as a click. The step is added when the engine
   * has sent the screen element for it. If the engine never does, the next choice replaces this one.
   */
  let pendingAction: RecordAction | undefined

  const send = (record_action: PickRequest['record_action']) =>
    connection?.send({ pick_sign: 'RECORD', record_action, data: '' }) ?? false

  function setList(steps: readonly RecordStep[]): void {
    if (steps.length === list.value.length) return
    list.value = steps
    commit()
  }

  function setRecording(isOn: boolean): void {
    isRecording.value = isOn
    if (!isOn) hideMenu()
  }

  function addStep(pickInfo: string): void {
    if (!pickInfo || !pendingAction) return
    setList([...list.value, createRecordedStep(pendingAction, pickInfo)])
    pendingAction = undefined
  }

  /**
   * Handles a message from the element picker of the engine. Errors are ignored, because the picker may still
   * send the screen element for the step afterwards.
   */
  function onReply(reply: PickReply): void {
    switch (reply.key) {
      case 'record_automic_start':
        return showMenu(reply.data)
      case 'record_automic_draw_end':
        return hideMenu()
      case 'record_start':
      case 'record_pause':
        return setRecording(reply.key === 'record_start')
      case 'record_success':
      case 'success':
        return addStep(reply.data)
    }
  }

  function onClose(): void {
    connection = undefined
    if (isRecording.value || pendingAction) showUnavailable()
    pendingAction = undefined
    setRecording(false)
  }

  function connect(): void {
    function onOpen(): void {
      send('RECORD_LISTENING')
      // The user may have started the recording before the connection was open.
      if (isRecording.value) send('RECORD_START')
    }
    connection = connectToPicker(PICKER_PATH, { onOpen, onReply, onClose })
  }

  function onMenu(menuMessage: RecordMenuMessage['record-menu']): void {
    if (menuMessage.type !== 'click-action') send(menuCommands[menuMessage.type])
    else if (send('RECORD_AUTOMIC_END')) pendingAction = menuMessage.data
    else showUnavailable()
  }

  function toggleRecord(): void {
    isRecording.value = !isRecording.value
    send(isRecording.value ? 'RECORD_START' : 'RECORD_PAUSE')
    // If the engine has crashed, there is no connection any more. Connect again, because the engine may have
    // been restarted in the meantime.
    if (!connection) connect()
  }

  function stopRecord(): void {
    send('RECORD_END')
    connection?.close()
    connection = undefined
    pendingAction = undefined
    setRecording(false)
  }

  const clear = (index: number) => setList(list.value.toSpliced(index, 1))
  const clearAll = () => setList([])
  const takeOver = (steps: readonly RecordStep[]) => setList([...steps, ...list.value])

  return {
    isRecording,
    list,
    canUndo,
    canRedo,
    connect,
    onMenu,
    toggleRecord,
    stopRecord,
    undo,
    redo,
    clear,
    clearAll,
    takeOver,
  }
})
