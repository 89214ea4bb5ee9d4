import { useRunlogStore } from '@/automation/run/runlog-store'
import { t } from '@/foundation/i18n/i18n'
import { IconButton } from '@/ui'
import { computed, defineAsyncComponent, h, type Component, type ComputedRef } from 'vue'
import { useConfigParamsState } from '../variables/config-params'
import { provideDataSheet } from './data-sheet/data-sheet'
import DataSheetTab from './data-sheet/DataSheetTab.vue'
import DataSheetToolbar from './data-sheet/DataSheetToolbar.vue'
import { useLibraryTab } from './library/library-tab'
import LogTab from './LogTab.vue'
import { useReferenceSearchStore } from './reference-search-store'
import SubProcessSearch from './SubProcessSearch.vue'

interface BottomTab {
  key: string
  text: string
  icon: string
  /** Content of the tab. This Vue component gets the available height in pixels as its property `height`. */
  component: Component
  /** Buttons and fields that are displayed at the right end of the tab bar while this tab is active. */
  rightExtra?: Component
  /** Whether the undo and redo shortcuts change the content of this tab instead of the flow. */
  hasOwnHistory?: boolean
  /** Whether the button that collapses the bottom panel is hidden while this tab is active. */
  hideCollapsed?: boolean
  /**
   * Shows the usual content of the tab again, for example instead of search results. Called when the user
   * selects a tab, and when the bottom panel is opened or closed.
   */
  reset?: () => void
}

// Load the debug log and its data grid only when the user starts a debug run, so that the editor opens
// faster.
const DebugLog = defineAsyncComponent(() => import('./DebugLog.vue'))

const barButton = (name: string, title: string, onClick: () => void) =>
  h(IconButton, { name, title, onClick, enableHoverBg: true })
const ClearLog = () => barButton('clear-outlined', t('robotRun.clearLog'), useRunlogStore().clearLogs)
const CloseSearch = () => barButton('close', t('windowButtons.close'), useReferenceSearchStore().close)

/**
 * Returns the tabs of the bottom panel that are always available, in display order. Also provides the state
 * that the content of a tab shares with its buttons in the tab bar.
 */
export function usePermanentTabs(): ComputedRef<BottomTab[]> {
  const { config } = useConfigParamsState()
  const elements = useLibraryTab('common')
  const images = useLibraryTab('cv')
  provideDataSheet()
  return computed(() => [
    {
      key: 'logs',
      text: t('log'),
      icon: 'bottom-menu-log-manage',
      component: LogTab,
      rightExtra: ClearLog,
    },
    { key: 'elements', text: t('elementManagement'), icon: 'bottom-menu-ele-manage', ...elements },
    { key: 'cvManagement', text: t('cvManagement'), icon: 'bottom-menu-img-manage', ...images },
    config.value,
    {
      key: 'dataSheet',
      text: t('dataSheet'),
      icon: 'sheet',
      component: DataSheetTab,
      rightExtra: DataSheetToolbar,
      hasOwnHistory: true,
    },
  ])
}

export const createDebugTab = (): BottomTab => ({
  key: 'debugLog',
  text: t('debugLog'),
  icon: 'tools-debug',
  component: DebugLog,
})

export function createSearchTab(): BottomTab {
  const { searched, calls } = useReferenceSearchStore()
  return {
    key: 'subProcessSearch',
    text: `${t(searched?.resourceCategory === 'module' ? 'subModuleSearch' : 'subProcessSearch')} (${calls.length})`,
    icon: 'quote-process',
    component: SubProcessSearch,
    rightExtra: CloseSearch,
    hideCollapsed: true,
  }
}
