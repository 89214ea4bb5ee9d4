import type { TrayMode } from '@common/app'
import { listenToEngine } from '@/foundation/platform/shell-events'
import { endSchedulingMode, stopSchedulingTask } from '@/api/engine/executor'
import { utilsManager } from '@/foundation/platform/platform'
import { defineStore } from 'pinia'
import { ref } from 'vue'

/** Whether a person works in the main window, or the machine runs what the console sends it. */
export const useAppModeStore = defineStore('appMode', () => {
  const appMode = ref<TrayMode>('normal')

  function setAppMode(mode: TrayMode): void {
    appMode.value = mode
  }

  // In scheduling mode the window is hidden: the tray tells how the terminal does, and leads back.
  utilsManager.listenEvent('exit_scheduling_mode', () => {
    setAppMode('normal')
    void endSchedulingMode()
  })
  utilsManager.listenEvent('stop_task', () => void stopSchedulingTask())
  listenToEngine((event) => {
    if (event.type !== 'terminal_status') return
    void utilsManager.invoke('tray_change', { mode: 'scheduling', status: event.msg.type })
  })

  return { appMode, setAppMode }
})
