import { useDebounceFn } from '@vueuse/core'
import { computed, reactive, ref, shallowRef } from 'vue'
import type { ElementRecord, ElementType } from '@/api/console/elements'
import { filterElements, searchElements, searchImages } from '@/automation/elements/element-groups'
import { elementUsedInFlow, quoteManage, type ElementUses } from '@/automation/elements/element-uses'
import { getElementLibrary } from '@/automation/elements/get-element-library'
import { createLatestRequestCheck } from '@/foundation/helpers/latest-request-check'
import { onPageEvent } from '@/foundation/page/event-bus'
import { reportFailure } from '@/foundation/page/failures'

const EDIT_PAUSE = 300

/**
 * Creates the state of the tab that lists the robot's elements or images. The buttons of this tab in the tab
 * bar use the same state.
 */
export function createLibraryTabState(type: ElementType) {
  const library = getElementLibrary(type)
  const searchText = ref('')
  const expandAll = ref(false)
  const mode = ref<'default' | 'unuse' | 'quoted'>('default')
  const quoted = shallowRef<ElementRecord>()
  /**
   * The result of searching for unused elements (mode `unuse`), or for the actions that use one element (mode
   * `quoted`). Undefined until the search has finished.
   */
  const found = shallowRef<{ usedIds?: Set<string>; uses?: ElementUses[]; hasFailed?: boolean }>()
  const startSearch = createLatestRequestCheck()

  const groups = computed(() => {
    if (mode.value === 'default') {
      return (type === 'cv' ? searchImages : searchElements)(library.groups, searchText.value)
    }
    const usedIds = found.value?.usedIds
    return usedIds ? filterElements(library.groups, ({ id }) => !usedIds.has(String(id))) : []
  })

  /**
   * Searches for unused elements, or for the actions that use one element, depending on `mode`. Resolves to
   * whether the search has succeeded.
   */
  async function search(): Promise<boolean> {
    const isNewest = startSearch()
    if (mode.value === 'default') return true
    const request = quoted.value
      ? quoteManage(String(quoted.value.id)).then((uses) => ({ uses }))
      : elementUsedInFlow().then((ids) => ({ usedIds: new Set(ids) }))
    const answer = await request.catch(reportFailure)
    if (isNewest()) found.value = answer ?? { hasFailed: true }
    return Boolean(answer)
  }

  function show(shown: typeof mode.value, element?: ElementRecord): void {
    mode.value = shown
    quoted.value = element
    found.value = undefined
    void search()
  }

  // Users delete the elements that are listed as unused. After a change of a flow, one of these elements may
  // be used, so search again.
  const searchAfterEdits = useDebounceFn(search, EDIT_PAUSE)
  onPageEvent(
    'entry-changed',
    () => void (mode.value !== 'default' && !found.value?.hasFailed && searchAfterEdits()),
  )

  return reactive({ type, searchText, expandAll, mode, quoted, found, groups, search, show })
}

export type LibraryTabState = ReturnType<typeof createLibraryTabState>
