import type { Person } from '@/api/console/market-teams'
import { createLatestRequestCheck } from '@/foundation/helpers/latest-request-check'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { debounce } from 'es-toolkit'
import { computed, onScopeDispose, shallowRef } from 'vue'
import { formatPersonLabel } from '../market-terms'

const SEARCH_DELAY = 200

/**
 * Searches for people while the user types into a select field. The search starts as soon as the user stops
 * typing for a moment.
 */
export function useMemberSearch(find: (text: string) => Promise<Person[]>) {
  const people = shallowRef<Person[]>([])
  let typedText = ''
  let searchedText = ''
  const startRequest = createLatestRequestCheck()

  async function runSearch(): Promise<void> {
    const text = typedText
    const isNewest = startRequest()
    const found = text ? await find(text).catch(rethrowUnlessReported) : []
    if (!isNewest()) return
    people.value = found ?? []
    searchedText = text
  }

  const searchSoon = debounce(() => void runSearch(), SEARCH_DELAY)
  onScopeDispose(searchSoon.cancel)

  function search(text: string): void {
    typedText = text.trim()
    searchSoon()
  }

  function clear(): void {
    search('')
    searchSoon.flush()
  }

  /**
   * Returns whether the displayed people match the typed text. Until the search for this text has finished,
   * the Enter key must be ignored, because it would choose a person from the previous search.
   */
  const areOptionsCurrent = () => searchedText === typedText

  const options = computed(() =>
    people.value.map((person) => ({ value: person.creatorId, label: formatPersonLabel(person) })),
  )
  const personOf = (id: unknown) => people.value.find(({ creatorId }) => creatorId === id)

  return { options, personOf, search, clear, areOptionsCurrent }
}
