import { searchSubProcess } from '@/automation/project/document/process-actions'
import { useProcessStore } from '@/automation/project/document/process-store'
import { defineStore } from 'pinia'
import { computed, ref } from 'vue'

/** The search for the atoms that call a sub-process or a module. */
export const useReferenceSearchStore = defineStore('referenceSearch', () => {
  const process = useProcessStore()
  const searchedId = ref('')
  /** Changes with each search, also with one for the same. */
  const searches = ref(0)
  const searched = computed(() => process.findItem(searchedId.value))

  const calls = computed(() =>
    (searched.value ? searchSubProcess(searchedId.value) : []).flatMap(({ nodes, ...process }) =>
      nodes.map((node) => ({ ...process, ...node })),
    ),
  )

  return {
    searched,
    searches,
    calls,
    search(resourceId: string): void {
      searchedId.value = resourceId
      searches.value++
    },
    close: () => void (searchedId.value = ''),
  }
})
