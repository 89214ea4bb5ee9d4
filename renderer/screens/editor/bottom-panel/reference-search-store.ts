import { searchSubProcess } from '@/automation/project/document/process-actions'
import { useProcessStore } from '@/automation/project/document/process-store'
import { defineStore } from 'pinia'
import { computed, ref } from 'vue'

/** The search for the atoms that call a sub-process or a module. */
export const useReferenceSearchStore = defineStore('referenceSearch', () => {
  const process = useProcessStore()
  const searchedId = ref('')
  const searched = computed(() => process.findItem(searchedId.value))

  const calls = computed(() =>
    (searched.value ? searchSubProcess(searchedId.value) : []).flatMap(({ nodes, ...process }) =>
      nodes.map((node) => ({ ...process, ...node })),
    ),
  )

  return {
    searched,
    calls,
    search: (resourceId: string) => void (searchedId.value = resourceId),
    close: () => void (searchedId.value = ''),
  }
})
