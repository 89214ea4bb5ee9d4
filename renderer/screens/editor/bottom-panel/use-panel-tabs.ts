import { useProcessStore } from '@/automation/project/document/process-store'
import { useRunningStore } from '@/automation/run/running-store'
import { computed, onActivated, onDeactivated, onScopeDispose, ref, watch, type Ref } from 'vue'
import { debugTab, searchTab, useBaseTabs } from './bottom-tabs'
import { useReferenceSearchStore } from './reference-search-store'

/** Whoever types into a cell must not type into nothing because a run has ended. */
const isWorkedIn = () => !!document.activeElement?.closest('.bottom-panel .ant-tabs-content')

/** Which tabs the panel offers and shows, as runs and searches come and go. */
export function usePanelTabs(collapsed: Ref<boolean>) {
  const running = useRunningStore()
  const process = useProcessStore()
  const search = useReferenceSearchStore()
  const baseTabs = useBaseTabs()

  const isSearchAlone = ref(false)
  const tabs = computed(() => [
    ...(isSearchAlone.value ? [] : baseTabs.value),
    ...(search.searched ? [searchTab()] : []),
    ...(running.running === 'debug' ? [debugTab()] : []),
  ])

  const chosenKey = ref('')
  const activeTab = computed(() => tabs.value.find(({ key }) => key === chosenKey.value) ?? tabs.value[0])

  const resetTabs = () => baseTabs.value.forEach(({ reset }) => reset?.())
  watch(collapsed, resetTabs)

  function show(key = ''): void {
    resetTabs()
    chosenKey.value = key
    collapsed.value = false
  }

  // While a smart component is edited, its trial runs are none of this flow.
  let isInBackground = false
  onActivated(() => (isInBackground = false))
  onDeactivated(() => (isInBackground = true))

  watch(
    () => running.running,
    (state) => {
      if (isInBackground) return
      if (state === 'debug') show(debugTab().key)
      else if (state === 'run') show()
      else if (!isWorkedIn()) chosenKey.value = ''
    },
  )
  watch([() => search.searched?.resourceId, () => search.searches], ([id]) => {
    isSearchAlone.value = !!id
    chosenKey.value = id ? searchTab().key : ''
    collapsed.value = !id
  })
  watch(
    () => process.activeProcessId,
    () => (isSearchAlone.value = false),
  )
  onScopeDispose(search.close)

  return { tabs, activeTab, show }
}
