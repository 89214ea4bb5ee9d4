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
import { rethrowUnlessReported, ReportedError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { isTemporaryFailure } from '@/foundation/transport/temporary-failure'
import { readStoredProcessList, showNewerContent } from './remote-changes'
import { useCheckWhenUserReturns } from './use-check-when-user-returns'
import { useComponentUseStore } from './component-use-store'
import { useDefinitionStore } from './definition-store'
import { emitPageEvent } from './document-events'
import { useLoadingStore } from './loading-store'
import { useModuleStore } from './module-store'
import { createPendingChangeTracker } from './pending-changes'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { convertToComparableText, isSameContent, convertContentToText, type Content } from './stored-content'

const AUTO_SAVE_DELAY = 5000
/**
 * Delay in milliseconds before a changed Python module is saved. Python modules are saved even if the user
 * has turned off automatic saving.
 */
const MODULE_SAVE_DELAY = 500
/** Delay in milliseconds before a save is repeated because the server hasn't responded. */
const RETRY_DELAY = 20_000

interface Entry {
  /**
   * The version of the flow or Python module that was loaded or saved last. Undefined if the server hasn't
   * responded to the last save, because it is then unknown which version the server has stored.
   */
  savedContent?: Content
  /**
   * All versions that the server may have stored. The server has confirmed the first one. The others were
   * sent without getting a response, and the server may still store them at any time.
   */
  possibleVersions: Content[]
  /**
   * A newer version from another computer, which the editor doesn't display yet. It is displayed when all
   * flows and Python modules have been checked for newer versions.
   */
  newerContent?: Content
  /**
   * True if the stored version could not be read. It may be newer, so it must not be overwritten until it can
   * be read.
   */
  isUnreadable?: boolean
  /**
   * True if a newer version from another computer has replaced unsaved changes of the user. Undo restores
   * these changes.
   */
  hasReplacedChanges?: boolean
  pendingSave?: Promise<void>
  timer?: ReturnType<typeof setTimeout>
}

/**
 * Saves the flows and Python modules of the open robot. The list of actions in a flow is never modified, but
 * replaced by a new list. So a flow has unsaved changes if its list isn't the object that was saved last.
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
  } = createPendingChangeTracker()

  const entries = new Map<string, Entry>()

  const hasUnsaved = computed(() => process.processList.some(({ isSaveing }) => isSaveing))

  const contentOf = (id: string): Content | undefined => doc.loadedNodesOf(id) ?? modules.textOf(id)

  /** Returns all loaded flows and Python modules, without those that were deleted. */
  const openEntries = () => [...entries].filter(([id]) => contentOf(id) !== undefined)

  /**
   * Returns the content of a flow or Python module if it has unsaved changes. Otherwise returns undefined,
   * also if the flow was deleted or the robot was closed.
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
   * Returns a saved action as the editor displays it. If the action was saved with another version of its
   * definition than the loaded one, it is adapted to the loaded version.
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
    // The stored version is newer if it differs from all versions that this client has loaded or sent. This
    // includes versions that were sent while the stored version was being read.
    const isNewer =
      storedContent !== undefined &&
      !union(knownVersions, entry.possibleVersions).some((known) => isSameContent(storedContent, known))
    entry.newerContent = isNewer ? storedContent : undefined
    if (isNewer && typeof storedContent !== 'string') await definitions.ensureDefinitions(storedContent)
  }

  /**
   * Displays the newer versions from another computer that were read before. `showOtherChanges` also updates
   * other data of the robot. Returns the ids of all changed or deleted flows and Python modules.
   */
  function showNewerVersions(showOtherChanges: () => string[] = () => []): string[] {
    // Before the newer versions are displayed, apply the text that the user is typing, so that undo can
    // restore it.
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
      // If the Python module already contains the same code as the newer version, nothing changes and no
      // event is emitted. So update the mark for unsaved changes here.
      updateUnsavedMark(id, entry)
      changedIds.push(id)
    }
    if (changedIds.length > 0) emitPageEvent('changed-elsewhere')
    return changedIds
  }

  /**
   * When the user returns after a break, the robot may have been changed on another computer. First read the
   * stored versions of all flows and Python modules, and then display all newer versions together.
   */
  const {
    wasAway,
    checkForNewerVersions,
    checkAgain,
    listen: listenForReturn,
  } = useCheckWhenUserReturns(async () => {
    const isStillOpen = process.createOpenCheck()
    const list = await readStoredProcessList()
    const otherReads: Promise<() => void>[] = []
    emitPageEvent('read-newest-data', otherReads)
    const reads = openEntries().flatMap(([id, entry]) => (list.isStored(id) ? readStored(id, entry) : []))
    // Wait for all requests, even if one of them fails, because `saveBeforeRun` needs all newer versions that
    // could be read.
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
   * Called before flows or Python modules are saved or changed. If they were changed on another computer,
   * displays the newer versions and returns their ids. Rejects if a stored version can't be read, because it
   * might be newer.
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
   * Called before a save is repeated while the user is away. Rejects if there is a newer version from another
   * computer: it must not be overwritten, and is displayed only when the user has returned.
   */
  async function checkWhileAway(id: string, entry: Entry): Promise<string[]> {
    if (entry.newerContent === undefined) await readStored(id, entry, 0)
    if (entry.isUnreadable || entry.newerContent !== undefined) throw createTemporaryError()
    return []
  }

  async function checkAndSend(id: string, entry: Entry, options?: RequestOptions): Promise<void> {
    // A save with the option `quiet` is an automatic repetition. The user may be away, so newer versions from
    // another computer must not be displayed yet.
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
        // The server has rejected the save, perhaps because the flow was deleted on another computer. So
        // check the robot for such changes before the next save.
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
   * Saves a flow or Python module. If a save is already in progress, returns its promise instead of sending a
   * second request, because the server might process the two requests in the wrong order.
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
   * Saves the latest content of a flow or Python module. If an earlier save got no response, the server may
   * still process it and overwrite newer content. So the latest content is then sent again, even if it was
   * already saved.
   */
  async function saveLatestContent(id: string, entry: Entry): Promise<void> {
    applyDisplayedVersions(id)
    if (unsavedContent(id, entry) === undefined && entry.possibleVersions.length > 1) {
      await startSave(id, entry, quiet).catch(rethrowUnlessReported)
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

  /** Saves all flows and Python modules with unsaved changes. Rejects if one of them can't be saved. */
  const saveProject = () => saveEntries(() => true)
  const saveSingleEntry = (resourceId: string) => saveEntries((id) => id === resourceId)

  /**
   * Saves the robot before the stored version is used, for instance for a run. Rejects if the robot was
   * changed on another computer, so that the user can look at these changes first.
   */
  async function saveBeforeRun(): Promise<void> {
    // If the check for newer versions fails, assume that there are none.
    const newerVersions = checkForNewerVersions().catch(() => [])
    await saveProject()
    if ((await newerVersions).length > 0) throw new ReportedError('The robot was changed elsewhere')
    if (openEntries().every(([, { newerContent }]) => newerContent === undefined)) return
    checkAgain()
    void message.error(t('networkError'))
    throw new ReportedError('Something newer has not been shown yet')
  }

  /**
   * Loads the newest version of all flows. Must be called before a change that affects the whole robot, such
   * as a new name of a variable. Rejects if a flow can't be loaded. The flow `exceptId` isn't needed, because
   * it will be deleted.
   */
  async function readNewestVersions(exceptId?: string): Promise<void> {
    await ensureNewest(openEntries().filter(([id]) => id !== exceptId))
    await loading.loadAllProcesses(exceptId)
  }

  const hasReplacedChanges = () =>
    process.processList.some(({ isDeletedElsewhere }) => isDeletedElsewhere) ||
    openEntries().some(([, entry]) => entry.hasReplacedChanges)

  /**
   * Saves a flow or Python module automatically after a delay. If the last save got no response, the delay is
   * longer, and the user doesn't see another error message.
   */
  function scheduleSave(id: string, entry: Entry): void {
    const isModule = typeof contentOf(id) === 'string'
    const isRetry = entry.savedContent === undefined
    const usualDelay = isModule ? MODULE_SAVE_DELAY : AUTO_SAVE_DELAY
    entry.timer ??= setTimeout(
      () => {
        entry.timer = undefined
        if (!isModule && !settings.userSetting.commonSetting.autoSave) return
        saveEntry(id, entry, isRetry ? quiet : undefined).catch(rethrowUnlessReported)
      },
      isRetry ? RETRY_DELAY : usualDelay,
    )
  }

  /**
   * Returns all unsaved flows and Python modules as texts, to keep them in the session storage. `storedTexts`
   * contains all versions that the server may have stored. Any other version on the server is newer.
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
