/*
 * Lets the user create, edit, rename, copy and delete reusable components. Creating, renaming and
 * copying share `askForName`, which checks the name with the server, and each passes its own
 * `save` with the request. The editor is opened through the route `ARRANGE`. After renaming,
 * copying or deleting, `onDone` tells the caller that the server has made the change.
 */
import {
  componentCheckName,
  componentCopy,
  componentCopyCreateName,
  componentCreate,
  componentCreateName,
  componentDelete,
  componentRename,
  type ComponentRecord,
} from '@/api/console/components'
import { ARRANGE } from '@/app/route-names'
import { t } from '@/foundation/i18n/i18n'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { useRoutePush } from '@/foundation/page/navigation'
import { askForRobotName } from '@/screens/robots/name-prompt'
import { confirm, message, type NamePromptOptions } from '@/ui'

/**
 * Asks the user for the name of a reusable component. The name must not belong to another component.
 * `componentId` is the id of the component that is renamed or copied. The current name of this component is
 * allowed.
 */
function askForName(
  question: Pick<NamePromptOptions, 'title' | 'record' | 'name' | 'save'>,
  componentId?: string,
) {
  async function validator(_rule: unknown, name: string): Promise<void> {
    // Without an id, the field is left out of the request entirely. If the check itself fails, the
    // name counts as invalid, with a message that differs from the one for a taken name.
    const isTaken = await componentCheckName({ name, ...(componentId && { componentId }) }).catch(() => {
      throw new Error(t('publish.nameNotChecked'))
    })
    if (isTaken) throw new Error(t('components.componentNameExists'))
  }
  return askForRobotName({
    ...question,
    label: t('components.componentName'),
    rules: { validator, trigger: 'blur' },
  })
}

/**
 * The editor gets everything through the route's query, where `type` marks the project as a
 * component.
 */
function openEditor(project: { projectId: string; projectName: string; projectVersion?: number | string }) {
  void useRoutePush({ name: ARRANGE, query: { ...project, type: 'component' } })
}

export const editComponent = ({ componentId, name, version }: ComponentRecord) =>
  openEditor({ projectId: componentId, projectName: name, projectVersion: version })

export function createReusableComponent(): Promise<unknown> {
  async function create(componentName: string): Promise<void> {
    // The answer calls the new component's id `robotId`. The editor expects it as `projectId`.
    const { robotId } = await componentCreate({ componentName })
    openEditor({ projectId: robotId, projectName: componentName })
    void message.success(t('components.newComponentSuccess'))
  }
  return askForName({
    title: t('components.newComponent'),
    record: { new: 'component' },
    name: componentCreateName,
    // If the request fails, the dialog should close as well. The HTTP client has already shown the error.
    save: (name) => create(name).catch(rethrowUnlessReported),
  })
}

export function renameComponent(
  { componentId, name }: ComponentRecord,
  onDone: () => void,
): Promise<unknown> {
  // If the request fails, the two lines after it don't run: the caller isn't told of a change, and
  // no success is shown. The rejection is passed on to the dialog, unlike in
  // `createReusableComponent`.
  async function save(newName: string): Promise<void> {
    await componentRename({ componentId, newName })
    onDone()
    void message.success(t('common.renameSuccess'))
  }
  return askForName({ title: t('rename'), record: componentId, name, save }, componentId)
}

export function copyComponent({ componentId }: ComponentRecord, onDone: () => void): Promise<unknown> {
  async function save(name: string): Promise<void> {
    await componentCopy({ componentId, name })
    onDone()
    void message.success(t('createCopySuccess'))
  }
  // A function, so the proposed name is requested from the server only when it is called.
  const proposal = () => componentCopyCreateName({ componentId })
  // The copy has no id yet, so the record is named after its source: for the id 7, `copy of 7`.
  const record = { new: `copy of ${componentId}` }
  return askForName({ title: t('components.newCopy'), record, name: proposal, save }, componentId)
}

export function deleteComponent({ componentId }: ComponentRecord, onDone: () => void): Promise<unknown> {
  return confirm({
    title: t('delete'),
    content: t('components.deleteWarning'),
    okButtonProps: { danger: true },
    // `onDone` has to come after the request, because a list that is reloaded earlier could still
    // contain the component.
    async onOk() {
      await componentDelete({ componentId })
      onDone()
      void message.success(t('common.deleteSuccess'))
    },
  })
}
