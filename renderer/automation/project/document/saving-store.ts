import { delay, union, uniq } from 'es-toolkit'
import { defineStore } from 'pinia'
import { computed } from 'vue'
import { saveModule } from '@/api/console/modules'
import { saveProcess } from '@/api/console/processes'
import { quiet, readIfAny, unanswered } from '@/api/request'
import { useUserSetting } from '@/app/settings/user-setting'
import type { SavedNode } from '@/automation/flow/flow-node'
import { toSavedNode } from '@/automation/flow/node-forms'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { ignoreTold, ToldError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { mayPass } from '@/foundation/transport/may-pass'
import { readProcessList, showNewer } from './changes-elsewhere'
import { useComingBack } from './coming-back'
import { useComponentUseStore } from './component-use-store'
import { useDefinitionStore } from './definition-store'
import { announce } from './document-events'
import { useLoadingStore } from './loading-store'
import { useModuleStore } from './module-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { comparableText, isContentOf, textOfContent, type Content } from './stored-content'

const AUTO_SAVE_DELAY = 5000
/** Code is saved as it is typed, whatever the settings say. */
const MODULE_SAVE_DELAY = 500
/** So long after a save that went unanswered it is tried again. */
const RETRY_DELAY = 20_000
/** So long the sign-in waits for changes that may still arrive. */
const LAST_CHANGES_MS = 2000
/** So long a save waits for them: more than any request takes that has a limit of its own. */
const CHANGES_MS = 30_000

interface Entry {
  /** The content that is stored. Unknown after a save that went unanswered, which may have arrived all the same. */
  stored?: Content
  /** What the service took last, and then what went unanswered: that can arrive at any time, even after a later save. */
  mayHold: Content[]
  /** Written elsewhere, and not shown until all the rest has been read too. */
  newer?: Content
  /** The service refuses to say what it holds. Until then nothing may be written over that. */
  isUnread?: boolean
  /** What was unsaved here has given way to what came from elsewhere, and is one undo step away. */
  hasGivenWay?: boolean
  flight?: Promise<void>
  timer?: ReturnType<typeof setTimeout>
}

/** Saves processes and modules. An entry is unsaved while its content is not the very one that was stored. */
export const useSavingStore = defineStore('saving', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const modules = useModuleStore()
  const definitions = useDefinitionStore()
  const loading = useLoadingStore()
  const componentUse = useComponentUseStore()
  const settings = useUserSetting()

  const entries = new Map<string, Entry>()
  /** Each with the name of what it changes; without one where that is kept by itself. */
  const comingChanges = new Map<Promise<unknown>, string>()
  const refused = new Set<string>()

  const hasUnsaved = computed(() => process.processList.some(({ isSaveing }) => isSaveing))

  const contentOf = (id: string): Content | undefined => doc.loadedNodesOf(id) ?? modules.textOf(id)

  /** Without those that were deleted. */
  const openEntries = () => [...entries].filter(([id]) => contentOf(id) !== undefined)

  /** Nothing when there is nothing to save, also once the entry was deleted or its robot left. */
  function unsavedContent(id: string, entry: Entry): Content | undefined {
    const content = entries.get(id) === entry ? contentOf(id) : undefined
    return content === entry.stored ? undefined : content
  }

  function mark(id: string, entry: Entry): void {
    const isSaveing = Boolean(entry.flight) || unsavedContent(id, entry) !== undefined
    if (entries.get(id) === entry && process.findItem(id)?.isSaveing !== isSaveing) {
      process.updateItem(id, { isSaveing })
    }
  }

  /** A node that was shown with another version of its atom is saved as it was shown. */
  function inShownVersion(node: SavedNode): SavedNode {
    const definition = definitions.definitionOf(node)
    return !definition?.version || definition.version === node.version
      ? node
      : toSavedNode(definitions.editorNodeOf(node))
  }

  function takeShownVersions(id: string): void {
    if (loading.wasShown(id) && doc.getProcessNodes(id).some((node) => inShownVersion(node) !== node)) {
      doc.rewriteNodes(inShownVersion, [id])
    }
  }

  async function send(id: string, content: Content, options?: RequestOptions): Promise<void> {
    const robotId = process.project.id
    const text = textOfContent(content)
    if (typeof content !== 'string') {
      return saveProcess({ robotId, processId: id, processJson: text }, options)
    }
    const refusal = t('flowModel.saveFailed', { name: process.findItem(id)?.name })
    if ((await saveModule({ robotId, moduleId: id, moduleContent: text }, options)) !== false) return
    if (options?.toast !== false) void message.error(refusal)
    throw new ToldError(refusal)
  }

  async function readAnew(id: string, entry: Entry, retries?: number): Promise<void> {
    const ours = entry.mayHold
    const held = await readIfAny(() => loading.fetchStored(id, quiet), retries)
    entry.isUnread = held === undefined
    // What was sent or shown meanwhile is known here, too.
    const isNewer = held !== undefined && !union(ours, entry.mayHold).some((own) => isContentOf(held, own))
    entry.newer = isNewer ? held : undefined
    if (isNewer && typeof held !== 'string') await definitions.ensureDefinitions(held)
  }

  /** Shows what was stored elsewhere in place of what stands here, and answers its ids. */
  function showNewest(showOthers: () => string[] = () => []): string[] {
    // What is being typed is unsaved, too.
    announce('hand-over-typing')
    const found = showOthers()
    for (const [id, entry] of openEntries()) {
      const { newer } = entry
      if (newer === undefined) continue
      const hasGivenWay = entry.hasGivenWay || unsavedContent(id, entry) !== undefined
      Object.assign(entry, { stored: newer, mayHold: [newer], newer: undefined })
      showNewer(id, newer)
      entry.hasGivenWay = hasGivenWay
      // The same code may have been typed here: then nothing has changed that would tell.
      mark(id, entry)
      found.push(id)
    }
    if (found.length > 0) announce('changed-elsewhere')
    return found
  }

  /** First all is read, and only then all that is newer is shown. */
  const {
    wasAway,
    findNewer,
    lookAgain,
    listen: listenForReturn,
  } = useComingBack(async () => {
    const isStillOpen = process.stillOpen()
    const list = await readProcessList()
    const others: Promise<() => void>[] = []
    announce('look-elsewhere', others)
    const reads = openEntries().flatMap(([id, entry]) => (list.isStored(id) ? readAnew(id, entry) : []))
    // A run has to know of all that was read, also where some of it is missing.
    await Promise.allSettled([...reads, ...others])
    await Promise.all(reads)
    const shows = await Promise.all(others)
    if (!isStillOpen()) return []

    return showNewest(() => {
      shows.forEach((show) => show())
      const gone = list.show()
      gone.forEach(forget)
      return gone
    })
  })

  /** For what would write over them: while nobody knows what is stored, that has to wait. Answers what was newer. */
  async function learnNewer(meant: [string, Entry][], options?: RequestOptions): Promise<string[]> {
    try {
      const found = await findNewer()
      const unread = meant.filter(([, { isUnread, newer }]) => isUnread || newer !== undefined)
      if (unread.length === 0) return found
      await Promise.all(unread.map(([id, entry]) => readAnew(id, entry, 0)))
      if (unread.some(([, { isUnread }]) => isUnread)) throw unanswered()
      return [...found, ...showNewest()]
    } catch (failure) {
      if (options?.toast !== false) void message.error(t('networkError'))
      throw failure
    }
  }

  /** While nobody is there to see it, what is newer is neither shown nor written over: a repeat fails until then. */
  async function learnAlone(id: string, entry: Entry): Promise<string[]> {
    if (entry.newer === undefined) await readAnew(id, entry, 0)
    if (entry.isUnread || entry.newer !== undefined) throw unanswered()
    return []
  }

  async function sendNewest(id: string, entry: Entry, options?: RequestOptions): Promise<void> {
    // A quiet save is one that nobody has asked for.
    const isAlone = options === quiet && wasAway()
    const newer = await (isAlone ? learnAlone(id, entry) : learnNewer([[id, entry]], options))
    const content = entries.get(id) === entry ? contentOf(id) : undefined
    if (content === undefined) return
    if (newer.includes(id)) throw new ToldError(`${id} was changed elsewhere`)

    const { mayHold } = entry
    entry.mayHold = uniq([...mayHold, content])
    try {
      await send(id, content, options)
    } catch (error) {
      if (!mayPass(error)) {
        entry.mayHold = mayHold
        // It may have been deleted elsewhere.
        lookAgain()
      }
      throw error
    }
    entry.mayHold = uniq([content, ...mayHold.slice(1)])
    entry.stored = content
  }

  function cancelTimer(entry: Entry): void {
    clearTimeout(entry.timer)
    entry.timer = undefined
  }

  function forget(id: string): void {
    const entry = entries.get(id)
    if (entry) cancelTimer(entry)
    entries.delete(id)
  }

  function tryLater(id: string, entry: Entry, failure: unknown): never {
    if (mayPass(failure) && unsavedContent(id, entry) !== undefined) {
      entry.stored = undefined
      scheduleSave(id, entry)
    }
    throw failure
  }

  /** One save at a time, so that an older one never has the last word. */
  function sendInTurn(id: string, entry: Entry, options?: RequestOptions): Promise<void> {
    cancelTimer(entry)
    return (entry.flight ??= sendNewest(id, entry, options)
      .catch((failure: unknown) => tryLater(id, entry, failure))
      .finally(() => {
        entry.flight = undefined
        mark(id, entry)
      }))
  }

  async function saveEntry(id: string, entry: Entry, options?: RequestOptions): Promise<void> {
    while (entry.flight || unsavedContent(id, entry) !== undefined) await sendInTurn(id, entry, options)
  }

  /** What is stored is only sent again to be sure, and holds nobody up: it may have been deleted elsewhere. */
  async function settleEntry(id: string, entry: Entry): Promise<void> {
    takeShownVersions(id)
    if (unsavedContent(id, entry) === undefined && entry.mayHold.length > 1) {
      await sendInTurn(id, entry, quiet).catch(ignoreTold)
    }
    await saveEntry(id, entry)
  }

  /** For a request after which the flows will change, as a variable's uses do: a save waits for it, and fails with it. */
  function beforeNextSave<Result>(change: Promise<Result>, name = process.project.name): Promise<Result> {
    comingChanges.set(change, name)
    return change.finally(() => comingChanges.delete(change))
  }

  /** Without a session the engine still takes what it keeps itself, as the cells of the data table. */
  function finishChanges(): Promise<unknown> | undefined {
    announce('hand-over-typing')
    if (comingChanges.size === 0) return undefined
    const changes = [...comingChanges].map(([change, name]) => change.catch(() => refused.add(name)))
    return Promise.race([Promise.all(changes), delay(LAST_CHANGES_MS)])
  }

  /** What has changed, by its name, and may not have arrived when the session ran out. */
  const refusedChanges = () => {
    const gone = process.processList.flatMap(({ name, isGone }) => (isGone ? name : []))
    return [...refused, ...comingChanges.values(), ...gone].filter(Boolean)
  }

  /** Has everything typed so far sent that goes its own way, and rejects when one of it isn't taken in time. */
  async function handOver(): Promise<void> {
    announce('hand-over-typing')
    const changes = [...comingChanges.keys()]
    const isLate = !(await Promise.race([Promise.allSettled(changes), delay(CHANGES_MS)]))
    if (isLate) {
      // They go on, and may well succeed.
      void message.warning(t('changesUnderWay'))
      throw new ToldError(t('changesUnderWay'))
    }
    await Promise.all(changes)
  }

  async function saveEntries(isMeant: (id: string) => boolean): Promise<void> {
    const changes = handOver()
    await Promise.allSettled([changes])
    const meant = openEntries().filter(([id]) => isMeant(id))
    const saves = [...meant.map(([id, entry]) => settleEntry(id, entry)), componentUse.trackComponentUsage()]
    await Promise.allSettled(saves)
    await Promise.all([changes, ...saves])
  }

  /** Saves every unsaved entry, and rejects when one of them isn't saved. */
  const saveProject = () => saveEntries(() => true)
  const saveOnly = (resourceId: string) => saveEntries((id) => id === resourceId)

  /** The same for what works with the stored flows, such as a run. It rejects where the user has yet to see them. */
  async function saveAsShown(): Promise<void> {
    // Without an answer, what is stored is what the user has seen last.
    const news = findNewer().catch(() => [])
    await saveProject()
    if ((await news).length > 0) throw new ToldError('The robot was changed elsewhere')
    if (openEntries().every(([, { newer }]) => newer === undefined)) return
    lookAgain()
    void message.error(t('networkError'))
    throw new ToldError('Something newer has not been shown yet')
  }

  /**
   * Loads the stored version of every process, for a change that concerns them all. Rejects if one of them can't be
   * loaded. `exceptId` is an entry that is about to be deleted, so its content isn't needed.
   */
  async function catchUp(exceptId?: string): Promise<void> {
    await learnNewer(openEntries().filter(([id]) => id !== exceptId))
    await loading.loadAllProcesses(exceptId)
  }

  const hasGivenWay = () =>
    process.processList.some(({ isGone }) => isGone) || openEntries().some(([, entry]) => entry.hasGivenWay)

  /** A failure has been shown once. It is tried again without a word, and the entry keeps its mark meanwhile. */
  function scheduleSave(id: string, entry: Entry): void {
    const isModule = typeof contentOf(id) === 'string'
    const isRetry = entry.stored === undefined
    const usualDelay = isModule ? MODULE_SAVE_DELAY : AUTO_SAVE_DELAY
    entry.timer ??= setTimeout(
      () => {
        entry.timer = undefined
        if (!isModule && !settings.userSetting.commonSetting.autoSave) return
        saveEntry(id, entry, isRetry ? quiet : undefined).catch(ignoreTold)
      },
      isRetry ? RETRY_DELAY : usualDelay,
    )
  }

  /** As texts that can be compared, also with all that the service may hold by now. */
  function unsavedEntries() {
    return [...entries].flatMap(([id, entry]) => {
      const content = unsavedContent(id, entry)
      if (content === undefined) return []
      return { id, text: comparableText(content), storedTexts: entry.mayHold.map(comparableText) }
    })
  }

  function reset(): void {
    entries.forEach(cancelTimer)
    entries.clear()
    comingChanges.clear()
    refused.clear()
  }

  function listen(): void {
    listenForReturn()
    onPageEvent('entry-loaded', (id) => {
      const stored = contentOf(id)
      if (stored !== undefined) entries.set(id, { stored, mayHold: [stored] })
    })
    onPageEvent('entry-changed', (id, isFollowing) => {
      const entry = entries.get(id)
      if (!entry) return
      if (!isFollowing) entry.hasGivenWay = false
      mark(id, entry)
      scheduleSave(id, entry)
    })
  }

  return {
    hasUnsaved,
    hasGivenWay,
    findNewer,
    saveProject,
    saveOnly,
    saveAsShown,
    catchUp,
    handOver,
    unsavedEntries,
    beforeNextSave,
    finishChanges,
    refusedChanges,
    listen,
    reset,
  }
})
