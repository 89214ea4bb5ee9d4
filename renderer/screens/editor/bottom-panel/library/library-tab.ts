import { defineAsyncComponent, h, onScopeDispose, watch } from 'vue'
import type { ElementType } from '@/api/console/elements'
import { useElementsStore } from '@/automation/elements/elements-store'
import { getElementLibrary } from '@/automation/elements/get-element-library'
import { useProcessStore } from '@/automation/project/document/process-store'
import { onPageEvent } from '@/foundation/page/event-bus'
import { rethrowUnlessReported, reportFailure } from '@/foundation/page/failures'
import { createLibraryTabState } from './library-tab-state'

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    /** Emitted when another window, such as the one for data scraping, has changed the robot's elements. */
    'get-elements': []
  }
}

const bodies = {
  common: defineAsyncComponent(() => import('./ElementManager.vue')),
  cv: defineAsyncComponent(() => import('./CvManager.vue')),
}
const ElementManageHeader = defineAsyncComponent(() => import('./ElementManageHeader.vue'))

/**
 * Creates the tab that lists the robot's elements (`common`) or images (`cv`). The list is loaded
 * immediately, and not only when the tab is opened, because the flow displays pictures from it.
 */
export function useLibraryTab(type: ElementType) {
  const process = useProcessStore()
  const view = createLibraryTabState(type)
  const reset = () => view.show('default')

  watch(() => process.project.id, getElementLibrary(type).load, { immediate: true })
  onPageEvent('read-newest-data', (reads) => reads.push(getElementLibrary(type).prepareReload()))
  if (type === 'common') {
    onPageEvent(
      'get-elements',
      () => void useElementsStore().updateAfterDataScraping().catch(rethrowUnlessReported),
    )
    onPageEvent('global-renamed', (rename, following) =>
      following.push(useElementsStore().updateAfterVariableRename(rename).catch(reportFailure)),
    )
  }
  onScopeDispose(reset)

  return {
    component: ({ height }: { height: number }) =>
      h('div', { style: { height: `${height}px` } }, h(bodies[type], { modelValue: view })),
    rightExtra: () => h(ElementManageHeader, { modelValue: view }),
    reset,
  }
}
