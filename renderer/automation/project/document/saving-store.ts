import { defineStore } from 'pinia'
import { computed } from 'vue'
import { saveModule } from '@/api/console/modules'
import { saveProcess } from '@/api/console/processes'
import { useUserSetting } from '@/app/settings/user-setting'
import type { SavedNode } from '@/automation/flow/flow-node'
import { toSavedNode } from '@/automation/flow/node-forms'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { message } from '@/foundation/page/feedback'
import { useComponentUseStore } from './component-use-store'
import { useDefinitionStore } from './definition-store'
import { announce } from './document-events'
import { useLoadingStore } from './loading-store'
import { useModuleStore } from './module-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'

const AUTO_SAVE_DELAY = 5000
/** Code is saved as it is typed, whatever the settings say. */
const MODULE_SAVE_DELAY = 500

type Content = readonly SavedNode[] | string

interface Entry {
  /** What the service holds. Unknown after a failed save, which may have arrived all the same. */
  stored?: Content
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
  const comingChanges = new Set<Promise<unknown>>()

  const hasUnsaved = computed(() => process.processList.some(({ isSaveing }) => isSaveing))

  const contentOf = (id: string): Content | undefined => doc.loadedNodesOf(id) ?? modules.textOf(id)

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
    return !definition || definition.version === node.version
      ? node
      : toSavedNode(definitions.editorNodeOf(node))
  }

  async function send(id: string, content: Content): Promise<void> {
    const robotId = process.project.id
    if (typeof content !== 'string') {
      const nodes = loading.wasShown(id) ? content.map(inShownVersion) : content
      return saveProcess({ robotId, processId: id, processJson: JSON.stringify(nodes) })
    }
    const refusal = t('flowModel.saveFailed', { name: process.findItem(id)?.name })
    if ((await saveModule({ robotId, moduleId: id, moduleContent: content })) !== false) return
    void message.error(refusal)
    throw new Error(refusal)
  }

  async function sendNewest(id: string, entry: Entry): Promise<void> {
    const content = unsavedContent(id, entry)
    if (content === undefined) return
    entry.stored = undefined
    await send(id, content)
    entry.stored = content
  }

  function cancelTimer(entry: Entry): void {
    clearTimeout(entry.timer)
    entry.timer = undefined
  }

  /** One save at a time, and then the newest content, so that an older one never has the last word. */
  async function saveEntry(id: string, entry: Entry): Promise<void> {
    while (entry.flight || unsavedContent(id, entry) !== undefined) {
      cancelTimer(entry)
      await (entry.flight ??= sendNewest(id, entry).finally(() => {
        entry.flight = undefined
        mark(id, entry)
      }))
    }
  }

  /** For a request after which the flows will change, as a variable's uses do: a save waits for it, and fails with it. */
  function beforeNextSave(change: Promise<void>): Promise<void> {
    comingChanges.add(change)
    return change.finally(() => comingChanges.delete(change))
  }

  async function saveEntries(isMeant: (id: string) => boolean): Promise<void> {
    announce('project-saving')
    const changes = [...comingChanges]
    await Promise.allSettled(changes)
    const meant = [...entries].filter(([id]) => isMeant(id))
    const saves = [...meant.map(([id, entry]) => saveEntry(id, entry)), componentUse.trackComponentUsage()]
    await Promise.allSettled(saves)
    await Promise.all([...changes, ...saves])
  }

  /** Saves every unsaved entry, and rejects when one of them isn't saved. */
  const saveProject = () => saveEntries(() => true)
  const saveOnly = (resourceId: string) => saveEntries((id) => id === resourceId)

  function scheduleSave(id: string, entry: Entry): void {
    const isModule = typeof contentOf(id) === 'string'
    entry.timer ??= setTimeout(
      () => {
        entry.timer = undefined
        // A failure has been shown, and the entry keeps its mark.
        if (isModule || settings.userSetting.commonSetting.autoSave) saveEntry(id, entry).catch(console.warn)
      },
      isModule ? MODULE_SAVE_DELAY : AUTO_SAVE_DELAY,
    )
  }

  function reset(): void {
    entries.forEach(cancelTimer)
    entries.clear()
    comingChanges.clear()
  }

  function listen(): void {
    onPageEvent('entry-loaded', (id) => entries.set(id, { stored: contentOf(id) }))
    onPageEvent('entry-changed', (id) => {
      const entry = entries.get(id)
      if (!entry) return
      mark(id, entry)
      scheduleSave(id, entry)
    })
  }

  return { hasUnsaved, saveProject, saveOnly, beforeNextSave, listen, reset }
})
