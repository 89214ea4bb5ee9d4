import { partition } from 'es-toolkit'
import { defineStore } from 'pinia'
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

/** What was unsaved when the session ran out waits in this window until the same account opens the robot again. */
export const useKeptWorkStore = defineStore('keptWork', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const modules = useModuleStore()
  const saving = useSavingStore()
  const user = useUserStore()

  const titleOf = (id: string) => processTitle(process.findItem(id)?.name ?? '')

  /** Nothing while the account isn't known. */
  function keyOf(entryId: string): string | undefined {
    const account = user.currentUserInfo
    if (!account) return undefined
    return JSON.stringify([account.loginName, account.phone, getTenantId(), process.project.id, entryId])
  }

  function keepEntry({ id, text, storedTexts }: UnsavedEntry): boolean {
    const key = keyOf(id)
    return key !== undefined && keptEntries.keep(key, { text, replaces: storedTexts.map(markOf) })
  }

  function keep(): void {
    announce('hand-over-typing')
    const [kept, lost] = partition(saving.unsavedEntries(), keepEntry)
    const notes = [
      kept.length > 0 && t('flowModel.kept', { name: process.project.name }),
      lost.length > 0 && t('flowModel.notKept', { names: lost.map(({ id }) => titleOf(id)).join(', ') }),
    ]
    if (kept.length + lost.length > 0) noteForNextPage(notes.filter(Boolean).join(' '))
  }

  function putBack(id: string): void {
    const key = keyOf(id)
    const kept = key && keptEntries.take(key)
    const stored = doc.loadedNodesOf(id) ?? modules.textOf(id)
    if (!kept || stored === undefined) return

    const storedText = textOfContent(stored)
    // The save that was refused had arrived all the same.
    if (storedText === kept.text) return
    const name = titleOf(id)
    if (!kept.replaces.includes(markOf(storedText))) {
      return void message.warning(t('flowModel.changedMeanwhile', { name }), TOAST_SECONDS)
    }
    if (typeof stored === 'string') modules.setCodeText(id, kept.text)
    else doc.perform(id, parseProcessJson(kept.text) ?? stored)
    void message.success(t('flowModel.putBack', { name }), TOAST_SECONDS)
  }

  /** Modules load only when they are shown, and what is kept for them must not wait for that. */
  function loadKeptModules(): void {
    for (const { resourceId, resourceCategory } of process.processList) {
      const key = keyOf(resourceId)
      if (resourceCategory === 'module' && key && keptEntries.has(key)) {
        void useLoadingStore().loadEntry(resourceId)
      }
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

  return { prepare, listen }
})
