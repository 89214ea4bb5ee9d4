import { searchSubProcess } from '@/automation/project/document/process-actions'
import { useProcessStore } from '@/automation/project/document/process-store'
import { defineStore } from 'pinia'
import { computed, ref } from 'vue'

/** Searches for all actions that call a certain sub-flow or Python module. */
export const useReferenceSearchStore = defineStore('referenceSearch', () => {
  const process = useProcessStore()
  const searchedId = ref('')
  /** Counts the searches, so that a repeated search for the same sub-flow is noticed, too. */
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
