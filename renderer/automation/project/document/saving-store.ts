import { delay, isEqual } from 'es-toolkit'
import { defineStore } from 'pinia'
import { computed } from 'vue'
import { saveModule } from '@/api/console/modules'
import { saveProcess } from '@/api/console/processes'
import { quiet } from '@/api/request'
import { processTitle } from '@/app/main-process'
import { useUserSetting } from '@/app/settings/user-setting'
import type { SavedNode } from '@/automation/flow/flow-node'
import { toSavedNode } from '@/automation/flow/node-forms'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { ignoreTold, ToldError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { mayPass } from '@/foundation/transport/may-pass'
import { refreshProcessList, showNewer } from './changes-elsewhere'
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
/** After each failure an automatic save waits twice as long, up to this. */
const LONGEST_SAVE_DELAY = 60_000
/** So long the sign-in waits for changes that may still arrive. */
const LAST_CHANGES_MS = 2000
/** So long a save waits for them: more than any request takes that has a limit of its own. */
const CHANGES_MS = 30_000

/** After this, somebody may well have changed what is stored from another computer. */
const FRESH_MS = 60_000

interface Entry {
  /** What the service holds. Unknown after a failed save, which may have arrived all the same. */
  stored?: Content
  /** The last content that the service is known to have taken, in the form in which it has it. */
  taken: Content
  /** Saves that went unanswered, as they were sent. They can arrive at any time, even after a later one. */
  strays: Map<Content, Content>
  /** How often it was tried in vain since the last answer. */
  failures: number
  /** When the service last told what it holds, or took it from here. */
  knownAt: number
  flight?: Promise<void>
  timer?: ReturnType<typeof setTimeout>
}

/** Something unsaved, as texts that can be compared. */
export interface UnsavedEntry {
  id: string
  text: string
  /** All that the service may hold by now. */
  storedTexts: string[]
}

/** The clock can be set back. */
const isFresh = ({ knownAt }: Entry) => Math.abs(Date.now() - knownAt) < FRESH_MS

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
  let changesElsewhere = 0

  const hasUnsaved = computed(() => process.processList.some(({ isSaveing }) => isSaveing))

  const contentOf = (id: string): Content | undefined => doc.loadedNodesOf(id) ?? modules.textOf(id)

  /** Without those that were deleted. */
  const openEntries = () => [...entries].filter(([id]) => contentOf(id) !== undefined)

  const agedEntries = () => openEntries().filter(([, entry]) => !isFresh(entry))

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

  const asShown = (id: string, content: Content): Content =>
    typeof content !== 'string' && loading.wasShown(id) ? content.map(inShownVersion) : content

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

  /**
   * Asks what the service holds. Where somebody else has written it, that stays and is shown; the save fails if it
   * would have replaced it.
   */
  async function compare(id: string, entry: Entry, options?: RequestOptions): Promise<Content | undefined> {
    const held = await loading.fetchStored(id, options)
    if (entries.get(id) !== entry) return undefined
    if (held === undefined) {
      const name = processTitle(process.findItem(id)?.name ?? '')
      const refusal = t('flowModel.unreadableProcess', { name })
      void message.error(refusal)
      throw new ToldError(refusal)
    }
    const own = [entry.taken, ...entry.strays.values()].find((sent) => isContentOf(held, sent))
    if (own === undefined && typeof held !== 'string') await definitions.ensureDefinitions(held)
    if (entries.get(id) !== entry) return undefined
    entry.knownAt = Date.now()
    if (own !== undefined) return own

    announce('hand-over-typing')
    const isEdited = unsavedContent(id, entry) !== undefined
    entry.stored = entry.taken = held
    changesElsewhere++
    const notice = showNewer(id, held)
    if (isEdited) throw new ToldError(notice)
    return held
  }

  async function sendNewest(id: string, entry: Entry, options?: RequestOptions): Promise<void> {
    const held = isFresh(entry) ? undefined : await compare(id, entry, options)
    const content = entries.get(id) === entry ? contentOf(id) : undefined
    if (content === undefined) return
    const sent = asShown(id, content)
    if (!isEqual(sent, held)) {
      if (content !== entry.stored) entry.stored = undefined
      const hasStrayed = entry.strays.has(content)
      entry.strays.set(content, sent)
      let isAnswered = true
      try {
        await send(id, sent, options)
      } catch (error) {
        isAnswered = !mayPass(error)
        throw error
      } finally {
        if (isAnswered && !hasStrayed) entry.strays.delete(content)
      }
      entry.knownAt = Date.now()
    }
    entry.taken = sent
    entry.stored = content
  }

  async function tryToSend(id: string, entry: Entry, options?: RequestOptions): Promise<void> {
    try {
      await sendNewest(id, entry, options)
      entry.failures = 0
    } catch (error) {
      entry.failures = mayPass(error) ? entry.failures + 1 : 0
      if (entry.failures > 0) scheduleSave(id, entry)
      throw error
    }
  }

  function cancelTimer(entry: Entry): void {
    clearTimeout(entry.timer)
    entry.timer = undefined
  }

  /** Whether the service may hold something else than it took last, or should. */
  const isOutOfStep = (id: string, { taken, strays }: Entry) =>
    strays.size > 0 ||
    (typeof taken !== 'string' && loading.wasShown(id) && taken.some((node) => inShownVersion(node) !== node))

  /** One save at a time, and then the newest content, so that an older one never has the last word. */
  async function saveEntry(
    id: string,
    entry: Entry,
    isDue: boolean,
    options?: RequestOptions,
  ): Promise<void> {
    while (entry.flight || isDue || unsavedContent(id, entry) !== undefined) {
      isDue = false
      cancelTimer(entry)
      await (entry.flight ??= tryToSend(id, entry, options).finally(() => {
        entry.flight = undefined
        mark(id, entry)
      }))
    }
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
  const refusedChanges = () => [...refused, ...comingChanges.values()].filter(Boolean)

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

  async function saveEntries(isMeant: (id: string) => boolean, isShown = false): Promise<void> {
    const changes = handOver()
    await Promise.allSettled([changes])
    const meant = openEntries().filter(([id]) => isMeant(id))
    const saves = [
      ...meant.map(([id, entry]) =>
        saveEntry(id, entry, isOutOfStep(id, entry) || (isShown && !isFresh(entry))),
      ),
      componentUse.trackComponentUsage(),
    ]
    await Promise.allSettled(saves)
    await Promise.all([changes, ...saves])
  }

  /** Saves every unsaved entry, and rejects when one of them isn't saved. */
  const saveProject = () => saveEntries(() => true)
  const saveOnly = (resourceId: string) => saveEntries((id) => id === resourceId)

  /**
   * The same for what works with the stored flows, such as a run. It rejects also when they were others than those
   * that the user saw.
   */
  async function saveAsShown(): Promise<void> {
    const before = changesElsewhere
    if (agedEntries().length > 0 && (await refreshProcessList())) changesElsewhere++
    await saveEntries(() => true, true)
    if (changesElsewhere !== before) throw new ToldError('The robot was changed elsewhere')
  }

  /** For what has to reach every process, also as it was written elsewhere. Rejects when one can't be fetched. */
  async function catchUp(): Promise<void> {
    if (agedEntries().length > 0) await refreshProcessList()
    const comparisons = agedEntries().map(([id, entry]) => compare(id, entry))
    await Promise.all([loading.loadAllProcesses(), ...comparisons])
  }

  /** A failure has been shown once. It is tried again without a word, and the entry keeps its mark meanwhile. */
  function scheduleSave(id: string, entry: Entry): void {
    const isModule = typeof contentOf(id) === 'string'
    const usualDelay = isModule ? MODULE_SAVE_DELAY : AUTO_SAVE_DELAY
    entry.timer ??= setTimeout(
      () => {
        entry.timer = undefined
        if (!isModule && !settings.userSetting.commonSetting.autoSave) return
        saveEntry(id, entry, false, entry.failures > 0 ? quiet : undefined).catch(ignoreTold)
      },
      Math.min(usualDelay * 2 ** entry.failures, LONGEST_SAVE_DELAY),
    )
  }

  function unsavedEntries(): UnsavedEntry[] {
    return [...entries].flatMap(([id, entry]) => {
      const content = unsavedContent(id, entry)
      if (content === undefined) return []
      const storedTexts = [entry.taken, ...entry.strays.values()].map(comparableText)
      return { id, text: comparableText(asShown(id, content)), storedTexts }
    })
  }

  function reset(): void {
    entries.forEach(cancelTimer)
    entries.clear()
    comingChanges.clear()
    refused.clear()
  }

  function listen(): void {
    onPageEvent('entry-loaded', (id) => {
      const stored = contentOf(id)
      if (stored !== undefined) {
        entries.set(id, { stored, taken: stored, strays: new Map(), failures: 0, knownAt: Date.now() })
      }
    })
    onPageEvent('entry-changed', (id) => {
      const entry = entries.get(id)
      if (!entry) return
      mark(id, entry)
      scheduleSave(id, entry)
    })
  }

  return {
    hasUnsaved,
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
