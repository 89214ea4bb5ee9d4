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
  /** Gets its `height` in pixels. */
  component: Component
  /** Stands at the right end of the tab bar while the tab is shown. */
  rightExtra?: Component
  /** The keys for undo mean what was changed there, and not the flow. */
  hasOwnHistory?: boolean
  /** The panel can't be collapsed while the tab is shown. */
  hideCollapsed?: boolean
  /** Back to its first view: when a tab is chosen, and when the panel opens or closes. */
  reset?: () => void
}

// The data grid is loaded with the first debug run.
const DebugLog = defineAsyncComponent(() => import('./DebugLog.vue'))

const barButton = (name: string, title: string, onClick: () => void) =>
  h(IconButton, { name, title, onClick, enableHoverBg: true })
const ClearLog = () => barButton('clear-outlined', t('robotRun.clearLog'), useRunlogStore().clearLogs)
const CloseSearch = () => barButton('close', t('windowButtons.close'), useReferenceSearchStore().close)

/** The tabs that are always there, in their order; provides what they share with their controls in the bar. */
export function useBaseTabs(): ComputedRef<BottomTab[]> {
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

export const debugTab = (): BottomTab => ({
  key: 'debugLog',
  text: t('debugLog'),
  icon: 'tools-debug',
  component: DebugLog,
})

export function searchTab(): BottomTab {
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
