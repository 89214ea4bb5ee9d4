import type { TrayMode } from '@common/app'
import { defineStore } from 'pinia'
import { ref } from 'vue'

/**
 * The mode of the client: "normal" if a user works with it, or "scheduling" if it only runs tasks that the
 * remote server sends.
 */
export const useAppModeStore = defineStore('appMode', () => {
  const appMode = ref<TrayMode>('normal')

  function setAppMode(mode: TrayMode): void {
    appMode.value = mode
  }

  return { appMode, setAppMode }
})

/**
 * Returns whether a user may be working with the client. This is false in scheduling mode, in which the main
 * window has to stay hidden.
 */
export const isInNormalMode = (): boolean => useAppModeStore().appMode === 'normal'
