import type { TrayMode } from '@common/app'
import { defineStore } from 'pinia'
import { ref } from 'vue'

/** Whether a person works in the main window, or the machine runs what the console sends it. */
export const useAppModeStore = defineStore('appMode', () => {
  const appMode = ref<TrayMode>('normal')

  function setAppMode(mode: TrayMode): void {
    appMode.value = mode
  }

  return { appMode, setAppMode }
})

/** In scheduling mode the main window stays hidden, whatever runs. */
export const isAttended = () => useAppModeStore().appMode === 'normal'
