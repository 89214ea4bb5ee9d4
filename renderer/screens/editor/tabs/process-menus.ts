/*
 * Provides the titles, icons and menus for the flows and Python modules of a robot, and the two
 * functions that save before a tab is switched or closed. These two share one pattern: they wait
 * for `saveActiveProcess` and touch the process store only if it resolves to true. After a failed
 * save the tabs stay as they are, and `saveActiveProcess` has already handled the error.
 */
import { processModal } from '@/automation/atoms/form/process-modal'
import { copyProcessOrModule, removeProcessOrModule } from '@/automation/project/document/process-actions'
import { useProcessStore, type ProcessItem } from '@/automation/project/document/process-store'
import { t } from '@/foundation/i18n/i18n'
import type { MenuEntry } from '@/ui'
import { useReferenceSearchStore } from '../bottom-panel/reference-search-store'
import { saveActiveProcess } from '../save-robot'

/**
 * Returns the name of a flow or Python module as it is displayed. The main flow has the same stored name in
 * all languages, so a translated name is displayed instead.
 */
export const getProcessTitle = ({ isMain, name }: ProcessItem) => (isMain ? t('arrange.mainProcess') : name)

export const getProcessIcon = ({ resourceCategory }: ProcessItem) =>
  resourceCategory === 'module' ? 'run-python-module' : 'process-tree'

export async function saveAndOpenProcess({ resourceId }: ProcessItem): Promise<void> {
  const process = useProcessStore()
  // The comparison comes first, so choosing the tab that is already active doesn't trigger a save.
  if (process.activeProcessId !== resourceId && (await saveActiveProcess())) process.openProcess(resourceId)
}

/**
 * Saves the active process, which may be a different one from the process being closed. With
 * `orders` active, closing `bills` depends on the save of `orders`.
 */
export async function saveAndCloseProcess({ resourceId }: ProcessItem): Promise<void> {
  if (await saveActiveProcess()) useProcessStore().closeProcess(resourceId)
}

/** Returns the context menu of a flow or Python module. For the main flow, all menu items are disabled. */
export function buildProcessMenus(item: ProcessItem): MenuEntry[] {
  const type = item.resourceCategory
  const isModule = type === 'module'
  const entries: MenuEntry[] = [
    { key: 'open', name: t('arrange.open'), fn: () => useProcessStore().openProcess(item.resourceId) },
    { key: 'rename', name: t('rename'), fn: () => processModal.open({ type, processItem: item }) },
    { key: 'delete', name: t('delete'), fn: () => removeProcessOrModule(item) },
    {
      key: 'copy',
      name: t(isModule ? 'arrange.copyModule' : 'arrange.copyProcess'),
      fn: () => copyProcessOrModule(item),
    },
    {
      key: 'searchChildProcess',
      name: t(isModule ? 'arrange.findModuleUses' : 'arrange.findProcessUses'),
      fn: () => useReferenceSearchStore().search(item.resourceId),
    },
  ]
  // Set in one place after the list is built, so an entry added above is disabled for the main
  // flow too.
  return entries.map((entry) => ({ ...entry, disabled: item.isMain }))
}

/**
 * A function rather than a constant, so that `t` runs when the menu is built and not when the
 * module is loaded.
 */
export const createCloseAllMenuEntry = (): MenuEntry => ({
  key: 'closeAll',
  name: t('arrange.closeAllProcesses'),
  fn: () => useProcessStore().closeAllChildProcess(),
})

export const getProcessCreationMenu = () => [
  {
    key: 'process',
    name: t('newProcess'),
    icon: 'create-process',
    fn: () => processModal.open({ type: 'process' }),
  },
  {
    key: 'module',
    name: t('newPythonModule'),
    icon: 'create-python-process',
    fn: () => processModal.open({ type: 'module' }),
  },
]
