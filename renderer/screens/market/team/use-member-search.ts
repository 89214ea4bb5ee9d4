import type { Person } from '@/api/console/market-teams'
import { createQuestions } from '@/foundation/helpers/questions'
import { ignoreTold } from '@/foundation/page/failures'
import { debounce } from 'es-toolkit'
import { computed, onScopeDispose, shallowRef } from 'vue'
import { personLabel } from '../market-terms'

const SEARCH_DELAY = 200

/** The people who fit what is typed into a select, once the user pauses. */
export function useMemberSearch(find: (text: string) => Promise<Person[]>) {
  const people = shallowRef<Person[]>([])
  const newQuestion = createQuestions()

  async function ask(text: string): Promise<void> {
    const isNewest = newQuestion()
    const found = text ? await find(text).catch(ignoreTold) : []
    if (isNewest()) people.value = found ?? []
  }

  const search = debounce((text: string) => void ask(text.trim()), SEARCH_DELAY)
  onScopeDispose(search.cancel)

  function clear(): void {
    search.cancel()
    void ask('')
  }

  const options = computed(() =>
    people.value.map((person) => ({ value: person.creatorId, label: personLabel(person) })),
  )
  const personOf = (id: unknown) => people.value.find(({ creatorId }) => creatorId === id)

  return { options, personOf, search, clear }
}
