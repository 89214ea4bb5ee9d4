import { union, uniq } from 'es-toolkit'
import { defineStore } from 'pinia'
import { computed } from 'vue'
import { saveModule } from '@/api/console/modules'
import { saveProcess } from '@/api/console/processes'
import { quiet, readIfExists, createTemporaryError } from '@/api/request'
import { useUserSetting } from '@/app/settings/user-setting'
import type { SavedNode } from '@/automation/flow/flow-node'
import { toSavedNode } from '@/automation/flow/node-forms'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { ignoreReportedFailure, ReportedError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { isTemporaryFailure } from '@/foundation/transport/temporary-failure'
import { readStoredProcessList, showNewerContent } from './remote-changes'
import { useCheckOnReturn } from './use-check-on-return'
import { useComponentUseStore } from './component-use-store'
import { useDefinitionStore } from './definition-store'
import { emitPageEvent } from './document-events'
import { useLoadingStore } from './loading-store'
import { useModuleStore } from './module-store'
import { createPendingChanges } from './pending-changes'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { convertToComparableText, isSameContent, convertContentToText, type Content } from './stored-content'

const AUTO_SAVE_DELAY = 5000
/** Modules are saved shortly after each change, even if the user has turned off automatic saving. */
const MODULE_SAVE_DELAY = 500
/** Time until a save is repeated if the service hasn't responded. */
const RETRY_DELAY = 20_000

interface Entry {
  /**
   * The content that was saved or loaded last. Undefined if the service hasn't responded to the last save,
   * because the content may have been stored nevertheless.
   */
  savedContent?: Content
  /**
   * All versions that the service may contain. The first one is the last version that the service has
   * confirmed. The others were sent without getting a response. The service may still store them at any time,
   * even after a later save.
   */
  possibleVersions: Content[]
  /**
   * A newer version from another computer. It is displayed only after all processes and modules were checked
   * for newer versions.
   */
  newerContent?: Content
  /**
   * True if the service has refused to send the stored version. Until this version can be read, it must not
   * be overwritten.
   */
  isUnreadable?: boolean
  /**
   * True if unsaved changes were replaced by a newer version from another computer. The user can restore them
   * with undo.
   */
  hasReplacedChanges?: boolean
  pendingSave?: Promise<void>
  timer?: ReturnType<typeof setTimeout>
}

/**
 * Saves the processes and modules of the open robot. The nodes of a process are never modified, only
 * replaced. So a process has unsaved changes if its list of nodes is not the same object that was saved last.
 */
export const useSavingStore = defineStore('saving', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const modules = useModuleStore()
  const definitions = useDefinitionStore()
  const loading = useLoadingStore()
  const componentUse = useComponentUseStore()
  const settings = useUserSetting()
  const {
    delayNextSave,
    finishPendingChanges,
    finishWithoutSession,
    getLostChangeNames,
    reset: resetChanges,
  } = createPendingChanges()

  const entries = new Map<string, Entry>()

  const hasUnsaved = computed(() => process.processList.some(({ isSaveing }) => isSaveing))

  const contentOf = (id: string): Content | undefined => doc.getLoadedNodes(id) ?? modules.textOf(id)

  /** Returns all loaded processes and modules, without those that were deleted. */
  const openEntries = () => [...entries].filter(([id]) => contentOf(id) !== undefined)

  /**
   * Returns the content of a process or module if it has to be saved. Otherwise returns undefined, also if
   * the process was deleted or the robot was closed.
   */
  function unsavedContent(id: string, entry: Entry): Content | undefined {
    const content = entries.get(id) === entry ? contentOf(id) : undefined
    return content === entry.savedContent ? undefined : content
  }

  function updateUnsavedMark(id: string, entry: Entry): void {
    const isSaveing = Boolean(entry.pendingSave) || unsavedContent(id, entry) !== undefined
    if (entries.get(id) === entry && process.findItem(id)?.isSaveing !== isSaveing) {
      process.updateItem(id, { isSaveing })
    }
  }

  /**
   * Converts a node to the atom version with which the editor displays it. This version may differ from the
   * saved one.
   */
  function toDisplayedVersion(node: SavedNode): SavedNode {
    const definition = definitions.definitionOf(node)
    return !definition?.version || definition.version === node.version
      ? node
      : toSavedNode(definitions.editorNodeOf(node))
  }

  function applyDisplayedVersions(id: string): void {
    if (loading.wasShown(id) && doc.getProcessNodes(id).some((node) => toDisplayedVersion(node) !== node)) {
      doc.updateNodesAndHistory(toDisplayedVersion, [id])
    }
  }

  async function sendContent(id: string, content: Content, options?: RequestOptions): Promise<void> {
    const robotId = process.project.id
    const text = convertContentToText(content)
    if (typeof content !== 'string') {
      return saveProcess({ robotId, processId: id, processJson: text }, options)
    }
    const refusal = t('flowModel.saveFailed', { name: process.findItem(id)?.name })
    if ((await saveModule({ robotId, moduleId: id, moduleContent: text }, options)) !== false) return
    if (options?.toast !== false) void message.error(refusal)
    throw new ReportedError(refusal)
  }

  async function readStored(id: string, entry: Entry, retries?: number): Promise<void> {
    const knownVersions = entry.possibleVersions
    const storedContent = await readIfExists(() => loading.readStoredContent(id, quiet), retries)
    entry.isUnreadable = storedContent === undefined
    // The stored content isn't newer if this client has saved or displayed the same content, even if that
    // happened during the request.
    const isNewer =
      storedContent !== undefined &&
      !union(knownVersions, entry.possibleVersions).some((known) => isSameContent(storedContent, known))
    entry.newerContent = isNewer ? storedContent : undefined
    if (isNewer && typeof storedContent !== 'string') await definitions.ensureDefinitions(storedContent)
  }

  /**
   * Replaces the content of the open processes and modules by the newer versions that were read from the
   * service. `showOtherChanges` updates other data of the robot. Returns the ids of everything that has
   * changed.
   */
  function showNewerVersions(showOtherChanges: () => string[] = () => []): string[] {
    // First apply the text that the user is typing, because this text is an unsaved change as well.
    emitPageEvent('store-typed-text')
    const changedIds = showOtherChanges()
    for (const [id, entry] of openEntries()) {
      const { newerContent } = entry
      if (newerContent === undefined) continue
      const hasGivenWay = entry.hasReplacedChanges || unsavedContent(id, entry) !== undefined
      Object.assign(entry, {
        savedContent: newerContent,
        possibleVersions: [newerContent],
        newerContent: undefined,
      })
      showNewerContent(id, newerContent)
      entry.hasReplacedChanges = hasGivenWay
      // If the user has typed the same code as on the other computer, the module doesn't change and no event
      // is emitted. So update its mark for unsaved changes here.
      updateUnsavedMark(id, entry)
      changedIds.push(id)
    }
    if (changedIds.length > 0) emitPageEvent('changed-elsewhere')
    return changedIds
  }

  /**
   * When the user returns after a break, first reads the stored versions of all processes and modules. Then
   * displays all newer versions together.
   */
  const {
    wasAway,
    checkForNewerVersions,
    checkAgain,
    listen: listenForReturn,
  } = useCheckOnReturn(async () => {
    const isStillOpen = process.createOpenCheck()
    const list = await readStoredProcessList()
    const otherReads: Promise<() => void>[] = []
    emitPageEvent('read-newest-data', otherReads)
    const reads = openEntries().flatMap(([id, entry]) => (list.isStored(id) ? readStored(id, entry) : []))
    // Wait for all requests, even if one of them fails, because `saveBeforeRun` has to know every newer
    // version.
    await Promise.allSettled([...reads, ...otherReads])
    await Promise.all(reads)
    const otherUpdates = await Promise.all(otherReads)
    if (!isStillOpen()) return []

    return showNewerVersions(() => {
      otherUpdates.forEach((applyUpdate) => applyUpdate())
      const deletedIds = list.applyChanges()
      deletedIds.forEach(removeEntry)
      return deletedIds
    })
  })

  /**
   * Called before processes and modules are saved or changed. Displays newer versions from another computer
   * first, and returns their ids. Rejects if a stored version can't be read, because it might be newer.
   */
  async function ensureNewest(affected: [string, Entry][], options?: RequestOptions): Promise<string[]> {
    try {
      const changedIds = await checkForNewerVersions()
      const unread = affected.filter(
        ([, { isUnreadable, newerContent }]) => isUnreadable || newerContent !== undefined,
      )
      if (unread.length === 0) return changedIds
      await Promise.all(unread.map(([id, entry]) => readStored(id, entry, 0)))
      if (unread.some(([, { isUnreadable }]) => isUnreadable)) throw createTemporaryError()
      return [...changedIds, ...showNewerVersions()]
    } catch (failure) {
      if (options?.toast !== false) void message.error(t('networkError'))
      throw failure
    }
  }

  /**
   * Checks the stored version before a failed save is repeated while the user is away. If there is a newer
   * version, the save fails again: the newer version must not be overwritten, and is displayed only when the
   * user has returned.
   */
  async function checkWhileAway(id: string, entry: Entry): Promise<string[]> {
    if (entry.newerContent === undefined) await readStored(id, entry, 0)
    if (entry.isUnreadable || entry.newerContent !== undefined) throw createTemporaryError()
    return []
  }

  async function checkAndSend(id: string, entry: Entry, options?: RequestOptions): Promise<void> {
    // A save with the option `quiet` was not started by the user, who may be away at the moment.
    const isUserAway = options === quiet && wasAway()
    const newerIds = await (isUserAway ? checkWhileAway(id, entry) : ensureNewest([[id, entry]], options))
    const content = entries.get(id) === entry ? contentOf(id) : undefined
    if (content === undefined) return
    if (newerIds.includes(id)) throw new ReportedError(`${id} was changed elsewhere`)

    const { possibleVersions } = entry
    entry.possibleVersions = uniq([...possibleVersions, content])
    try {
      await sendContent(id, content, options)
    } catch (error) {
      if (!isTemporaryFailure(error)) {
        entry.possibleVersions = possibleVersions
        // The service has rejected the save. The process may have been deleted on another computer, so check
        // the robot before the next save.
        checkAgain()
      }
      throw error
    }
    entry.possibleVersions = uniq([content, ...possibleVersions.slice(1)])
    entry.savedContent = content
  }

  function cancelTimer(entry: Entry): void {
    clearTimeout(entry.timer)
    entry.timer = undefined
  }

  function removeEntry(id: string): void {
    const entry = entries.get(id)
    if (entry) cancelTimer(entry)
    entries.delete(id)
  }

  function retryLater(id: string, entry: Entry, failure: unknown): never {
    if (isTemporaryFailure(failure) && unsavedContent(id, entry) !== undefined) {
      entry.savedContent = undefined
      scheduleSave(id, entry)
    }
    throw failure
  }

  /**
   * Saves a process or module. If a save is already in progress, returns its promise, because the service
   * might process two requests in the wrong order.
   */
  function startSave(id: string, entry: Entry, options?: RequestOptions): Promise<void> {
    cancelTimer(entry)
    return (entry.pendingSave ??= checkAndSend(id, entry, options)
      .catch((failure: unknown) => retryLater(id, entry, failure))
      .finally(() => {
        entry.pendingSave = undefined
        updateUnsavedMark(id, entry)
      }))
  }

  async function saveEntry(id: string, entry: Entry, options?: RequestOptions): Promise<void> {
    while (entry.pendingSave || unsavedContent(id, entry) !== undefined) await startSave(id, entry, options)
  }

  /**
   * Saves the latest content of a process or module. If an earlier save got no response, the service may
   * still process the old request and overwrite newer content. So the content is sent again, even if it was
   * already saved. This additional request may fail, for instance if the process was deleted on another
   * computer.
   */
  async function saveLatestContent(id: string, entry: Entry): Promise<void> {
    applyDisplayedVersions(id)
    if (unsavedContent(id, entry) === undefined && entry.possibleVersions.length > 1) {
      await startSave(id, entry, quiet).catch(ignoreReportedFailure)
    }
    await saveEntry(id, entry)
  }

  async function saveEntries(isAffected: (id: string) => boolean): Promise<void> {
    const changes = finishPendingChanges()
    await Promise.allSettled([changes])
    const affectedEntries = openEntries().filter(([id]) => isAffected(id))
    const saves = [
      ...affectedEntries.map(([id, entry]) => saveLatestContent(id, entry)),
      componentUse.trackComponentUsage(),
    ]
    await Promise.allSettled(saves)
    await Promise.all([changes, ...saves])
  }

  /** Saves all unsaved processes and modules. Rejects if one of them can't be saved. */
  const saveProject = () => saveEntries(() => true)
  const saveSingleEntry = (resourceId: string) => saveEntries((id) => id === resourceId)

  /**
   * Saves the robot before an action that uses the stored version, such as a run. Rejects if the robot was
   * changed on another computer, so that the user can look at these changes first.
   */
  async function saveBeforeRun(): Promise<void> {
    // If the check fails, assume that the robot wasn't changed on another computer.
    const newerVersions = checkForNewerVersions().catch(() => [])
    await saveProject()
    if ((await newerVersions).length > 0) throw new ReportedError('The robot was changed elsewhere')
    if (openEntries().every(([, { newerContent }]) => newerContent === undefined)) return
    checkAgain()
    void message.error(t('networkError'))
    throw new ReportedError('Something newer has not been shown yet')
  }

  /**
   * Loads the newest version of all processes. Must be called before a change that affects the whole robot,
   * such as a new name of a variable. Rejects if a process can't be loaded. `exceptId` is a process or module
   * that will be deleted, so its content isn't needed.
   */
  async function readNewestVersions(exceptId?: string): Promise<void> {
    await ensureNewest(openEntries().filter(([id]) => id !== exceptId))
    await loading.loadAllProcesses(exceptId)
  }

  const hasReplacedChanges = () =>
    process.processList.some(({ isDeletedElsewhere }) => isDeletedElsewhere) ||
    openEntries().some(([, entry]) => entry.hasReplacedChanges)

  /**
   * Starts an automatic save after a delay. If an earlier save got no response, the save is repeated without
   * showing another error message.
   */
  function scheduleSave(id: string, entry: Entry): void {
    const isModule = typeof contentOf(id) === 'string'
    const isRetry = entry.savedContent === undefined
    const usualDelay = isModule ? MODULE_SAVE_DELAY : AUTO_SAVE_DELAY
    entry.timer ??= setTimeout(
      () => {
        entry.timer = undefined
        if (!isModule && !settings.userSetting.commonSetting.autoSave) return
        saveEntry(id, entry, isRetry ? quiet : undefined).catch(ignoreReportedFailure)
      },
      isRetry ? RETRY_DELAY : usualDelay,
    )
  }

  /**
   * Returns all unsaved processes and modules as texts, each with all versions that the service may contain.
   * The texts can be compared to find out later whether the stored version is newer.
   */
  function getUnsavedEntries() {
    return [...entries].flatMap(([id, entry]) => {
      const content = unsavedContent(id, entry)
      if (content === undefined) return []
      return {
        id,
        text: convertToComparableText(content),
        storedTexts: entry.possibleVersions.map(convertToComparableText),
      }
    })
  }

  function reset(): void {
    entries.forEach(cancelTimer)
    entries.clear()
    resetChanges()
  }

  function listen(): void {
    listenForReturn()
    onPageEvent('entry-loaded', (id) => {
      const savedContent = contentOf(id)
      if (savedContent !== undefined) entries.set(id, { savedContent, possibleVersions: [savedContent] })
    })
    onPageEvent('entry-changed', (id, isFollowing) => {
      const entry = entries.get(id)
      if (!entry) return
      if (!isFollowing) entry.hasReplacedChanges = false
      updateUnsavedMark(id, entry)
      scheduleSave(id, entry)
    })
  }

  return {
    hasUnsaved,
    hasReplacedChanges,
    checkForNewerVersions,
    saveProject,
    saveSingleEntry,
    saveBeforeRun,
    readNewestVersions,
    finishPendingChanges,
    getUnsavedEntries,
    delayNextSave,
    finishWithoutSession,
    getLostChangeNames,
    listen,
    reset,
  }
})
