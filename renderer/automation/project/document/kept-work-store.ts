import { partition, uniq } from 'es-toolkit'
import { defineStore } from 'pinia'
import { onScopeDispose } from 'vue'
import { getTenantId } from '@/account/auth/stored-tenant'
import { useUserStore } from '@/account/user-store'
import { processTitle } from '@/app/main-process'
import { parseProcessJson } from '@/automation/flow/node-forms'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { message } from '@/foundation/page/feedback'
import { noteForNextPage } from '@/foundation/page/next-page-note'
import { announce } from './document-events'
import { keptEntries, markOf } from './kept-entries'
import { useLoadingStore } from './loading-store'
import { useModuleStore } from './module-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { textOfContent, useSavingStore, type UnsavedEntry } from './saving-store'

const TOAST_SECONDS = 10

interface UnsavedWork extends UnsavedEntry {
  /** Of what a screen holds beside the robot's entries. */
  name?: string
}

/** What was unsaved when the session ran out waits in this window until the same account opens the robot again. */
export const useKeptWorkStore = defineStore('keptWork', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const modules = useModuleStore()
  const saving = useSavingStore()
  const user = useUserStore()

  const drafts = new Set<() => UnsavedWork | undefined>()

  const titleOf = (id: string) => processTitle(process.findItem(id)?.name ?? '')

  /** Nothing while the account isn't known. */
  function keyOf(entryId: string): string | undefined {
    const account = user.currentUserInfo
    if (!account) return undefined
    return JSON.stringify([account.loginName, account.phone, getTenantId(), process.project.id, entryId])
  }

  function keepWork({ id, text, storedTexts }: UnsavedWork): boolean {
    const key = keyOf(id)
    return key !== undefined && keptEntries.keep(key, { text, replaces: storedTexts.map(markOf) })
  }

  function keep(): void {
    announce('hand-over-typing')
    const unsaved: UnsavedWork[] = [
      ...saving.unsavedEntries(),
      ...[...drafts].flatMap((draft) => draft() ?? []),
    ]
    const [kept, lost] = partition(unsaved, keepWork)
    const places = uniq(kept.map(({ name }) => name ?? process.project.name))
    const notes = [
      kept.length > 0 && t('flowModel.kept', { name: places.join(', ') }),
      lost.length > 0 &&
        t('flowModel.notKept', { names: lost.map(({ id, name }) => name ?? titleOf(id)).join(', ') }),
    ]
    if (unsaved.length > 0) noteForNextPage(notes.filter(Boolean).join(' '))
  }

  /** Keeps what a screen holds beside the robot's entries, for as long as the caller's scope lives. */
  function keepAlso(draft: () => Required<UnsavedWork> | undefined): void {
    drafts.add(draft)
    onScopeDispose(() => drafts.delete(draft))
  }

  function has(id: string): boolean {
    const key = keyOf(id)
    return key !== undefined && keptEntries.has(key)
  }

  /** The kept text, once, for the caller to put in place of the stored one. Tells the user what becomes of it. */
  function take(id: string, name: string, storedText: string): string | undefined {
    const key = keyOf(id)
    const kept = key && keptEntries.take(key)
    // The save that was refused had arrived all the same.
    if (!kept || storedText === kept.text) return undefined
    if (!kept.replaces.includes(markOf(storedText))) {
      return void message.warning(t('flowModel.changedMeanwhile', { name }), TOAST_SECONDS)
    }
    void message.success(t('flowModel.putBack', { name }), TOAST_SECONDS)
    return kept.text
  }

  function putBack(id: string): void {
    const stored = doc.loadedNodesOf(id) ?? modules.textOf(id)
    // A long process is worth making a text of only when there is something to compare it with.
    if (stored === undefined || !has(id)) return
    const text = take(id, titleOf(id), textOfContent(stored))
    if (text === undefined) return
    if (typeof stored === 'string') modules.setCodeText(id, text)
    else doc.perform(id, parseProcessJson(text) ?? stored)
  }

  /** Modules load only when they are shown, and what is kept for them must not wait for that. */
  function loadKeptModules(): void {
    for (const { resourceId, resourceCategory } of process.processList) {
      if (resourceCategory === 'module' && has(resourceId)) void useLoadingStore().loadEntry(resourceId)
    }
  }

  /** Only the account's own entries are put back, so it has to be known by the time they load. */
  async function prepare(): Promise<void> {
    if (keptEntries.areThere()) await user.getUserInfo()
  }

  function listen(): void {
    onPageEvent('signingInAgain', keep)
    onPageEvent('project-opened', loadKeptModules)
    onPageEvent('entry-loaded', putBack)
  }

  return { prepare, listen, keepAlso, has, take }
})
