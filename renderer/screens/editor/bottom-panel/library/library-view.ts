import { useDebounceFn } from '@vueuse/core'
import { computed, reactive, ref, shallowRef } from 'vue'
import type { ElementRecord, ElementType } from '@/api/console/elements'
import { keepElements, searchElements, searchImages } from '@/automation/elements/element-groups'
import { elementUsedInFlow, quoteManage, type ElementUses } from '@/automation/elements/element-uses'
import { libraryOf } from '@/automation/elements/library-of'
import { createQuestions } from '@/foundation/helpers/questions'
import { onPageEvent } from '@/foundation/page/event-bus'
import { reportFailure } from '@/foundation/page/failures'

const EDIT_PAUSE = 300

/** What the tab of a library shows, which its body shares with its controls in the tab bar. */
export function createLibraryView(type: ElementType) {
  const library = libraryOf(type)
  const searchText = ref('')
  const expandAll = ref(false)
  const mode = ref<'default' | 'unuse' | 'quoted'>('default')
  const quoted = shallowRef<ElementRecord>()
  /** Of the other two modes: nothing until the search has answered. */
  const found = shallowRef<{ usedIds?: Set<string>; uses?: ElementUses[]; hasFailed?: boolean }>()
  const ask = createQuestions()

  const groups = computed(() => {
    if (mode.value === 'default') {
      return (type === 'cv' ? searchImages : searchElements)(library.groups, searchText.value)
    }
    const usedIds = found.value?.usedIds
    return usedIds ? keepElements(library.groups, ({ id }) => !usedIds.has(String(id))) : []
  })

  /** Whether it has succeeded. */
  async function search(): Promise<boolean> {
    const isNewest = ask()
    if (mode.value === 'default') return true
    const asked = quoted.value
      ? quoteManage(String(quoted.value.id)).then((uses) => ({ uses }))
      : elementUsedInFlow().then((ids) => ({ usedIds: new Set(ids) }))
    const answer = await asked.catch(reportFailure)
    if (isNewest()) found.value = answer ?? { hasFailed: true }
    return Boolean(answer)
  }

  function show(shown: typeof mode.value, element?: ElementRecord): void {
    mode.value = shown
    quoted.value = element
    found.value = undefined
    void search()
  }

  // What is listed as unused invites deleting it, so the list must not lag behind the flows.
  const searchAfterEdits = useDebounceFn(search, EDIT_PAUSE)
  onPageEvent(
    'entry-changed',
    () => void (mode.value !== 'default' && !found.value?.hasFailed && searchAfterEdits()),
  )

  return reactive({ type, searchText, expandAll, mode, quoted, found, groups, search, show })
}

export type LibraryView = ReturnType<typeof createLibraryView>
