import { defineStore } from 'pinia'
import { computed, shallowReactive } from 'vue'
import { emitPageEvent } from './document-events'
import { useProcessStore } from './process-store'

/** The code of all loaded Python modules of the open robot. */
export const useModuleStore = defineStore('pythonModules', () => {
  const process = useProcessStore()
  const texts = shallowReactive(new Map<string, string>())

  const textOf = (moduleId: string) => texts.get(moduleId)
  const pyCodeText = computed(() => textOf(process.activeProcessId))

  function addModule(moduleId: string, text: string): void {
    texts.set(moduleId, text)
    emitPageEvent('entry-loaded', moduleId)
  }

  /**
   * Changes the code of a Python module. Does nothing if the stored code isn't loaded yet, because the next
   * save would overwrite it.
   */
  function setCodeText(moduleId: string, text: string): void {
    if (!texts.has(moduleId) || texts.get(moduleId) === text) return
    texts.set(moduleId, text)
    emitPageEvent('entry-changed', moduleId)
  }

  const dropModule = (moduleId: string) => texts.delete(moduleId)
  const reset = () => texts.clear()

  return { pyCodeText, textOf, addModule, setCodeText, dropModule, reset }
})
