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
  let typed = ''
  let answered = ''
  const newQuestion = createQuestions()

  async function ask(): Promise<void> {
    const text = typed
    const isNewest = newQuestion()
    const found = text ? await find(text).catch(ignoreTold) : []
    if (!isNewest()) return
    people.value = found ?? []
    answered = text
  }

  const askSoon = debounce(() => void ask(), SEARCH_DELAY)
  onScopeDispose(askSoon.cancel)

  function search(text: string): void {
    typed = text.trim()
    askSoon()
  }

  function clear(): void {
    search('')
    askSoon.flush()
  }

  /** Until the list answers what was typed, Enter would choose somebody found before. */
  const isAnswered = () => answered === typed

  const options = computed(() =>
    people.value.map((person) => ({ value: person.creatorId, label: personLabel(person) })),
  )
  const personOf = (id: unknown) => people.value.find(({ creatorId }) => creatorId === id)

  return { options, personOf, search, clear, isAnswered }
}
