import { useProcessStore } from '@/automation/project/document/process-store'
import { useRunningStore } from '@/automation/run/running-store'
import { computed, onActivated, onDeactivated, onScopeDispose, ref, watch, type Ref } from 'vue'
import { createDebugTab, createSearchTab, usePermanentTabs } from './bottom-tabs'
import { useReferenceSearchStore } from './reference-search-store'

/**
 * Whether the keyboard focus is in the content of a tab. If so, the user may be typing there, and the end of
 * a run must not switch to another tab.
 */
const isTabContentFocused = () => !!document.activeElement?.closest('.bottom-panel .ant-tabs-content')

/**
 * Manages the tabs of the bottom panel. Debug runs and searches add a tab. When a run starts or ends, another
 * tab can become active.
 */
export function useBottomPanelTabs(collapsed: Ref<boolean>) {
  const running = useRunningStore()
  const process = useProcessStore()
  const search = useReferenceSearchStore()
  const baseTabs = usePermanentTabs()

  const isOnlySearchShown = ref(false)
  const tabs = computed(() => [
    ...(isOnlySearchShown.value ? [] : baseTabs.value),
    ...(search.searched ? [createSearchTab()] : []),
    ...(running.running === 'debug' ? [createDebugTab()] : []),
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

  // True while the user is on another screen to edit a smart component, whose code a language model writes.
  // Test runs of this component must not switch the tabs of this panel.
  let isInBackground = false
  onActivated(() => (isInBackground = false))
  onDeactivated(() => (isInBackground = true))

  watch(
    () => running.running,
    (state) => {
      if (isInBackground) return
      if (state === 'debug') show(createDebugTab().key)
      else if (state === 'run') show()
      else if (!isTabContentFocused()) chosenKey.value = ''
    },
  )
  watch([() => search.searched?.resourceId, () => search.searches], ([id]) => {
    isOnlySearchShown.value = !!id
    chosenKey.value = id ? createSearchTab().key : ''
    collapsed.value = !id
  })
  watch(
    () => process.activeProcessId,
    () => (isOnlySearchShown.value = false),
  )
  onScopeDispose(search.close)

  return { tabs, activeTab, show }
}
