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
import { useRoutePush } from '@/foundation/page/navigation'
import { newProjectModal, type NamePromptProps } from '@/screens/robots/name-prompt'
import { confirm, message } from '@/ui'
import { noop } from 'es-toolkit'

/** The name of the component with this id does not count as taken. */
function askForName(prompt: Omit<NamePromptProps, 'name' | 'rules'>, componentId?: string) {
  async function validator(_rule: unknown, name: string): Promise<void> {
    const isTaken = await componentCheckName({ name, ...(componentId && { componentId }) }).catch(() => {
      throw new Error(t('publish.nameNotChecked'))
    })
    if (isTaken) throw new Error(t('components.componentNameExists'))
  }
  return newProjectModal.open({
    ...prompt,
    name: t('components.componentName'),
    rules: { validator, trigger: 'blur' },
  })
}

function openEditor(project: { projectId: string; projectName: string; projectVersion?: number | string }) {
  void useRoutePush({ name: ARRANGE, query: { ...project, type: 'component' } })
}

export const editComponent = ({ componentId, name, version }: ComponentRecord) =>
  openEditor({ projectId: componentId, projectName: name, projectVersion: version })

export function createComponent(): Promise<unknown> {
  async function create(componentName: string): Promise<void> {
    const { robotId } = await componentCreate({ componentName })
    openEditor({ projectId: robotId, projectName: componentName })
    void message.success(t('components.newComponentSuccess'))
  }
  return askForName({
    title: t('components.newComponent'),
    defaultName: componentCreateName,
    // This prompt closes after a failure too, which the HTTP client has shown.
    onConfirm: (name) => create(name).catch(noop),
  })
}

export function renameComponent(
  { componentId, name }: ComponentRecord,
  onDone: () => void,
): Promise<unknown> {
  async function onConfirm(newName: string): Promise<void> {
    await componentRename({ componentId, newName })
    onDone()
    void message.success(t('common.renameSuccess'))
  }
  return askForName({ title: t('rename'), defaultName: name, onConfirm }, componentId)
}

export function copyComponent({ componentId }: ComponentRecord, onDone: () => void): Promise<unknown> {
  async function onConfirm(name: string): Promise<void> {
    await componentCopy({ componentId, name })
    onDone()
    void message.success(t('createCopySuccess'))
  }
  const defaultName = () => componentCopyCreateName({ componentId })
  return askForName({ title: t('components.newCopy'), defaultName, onConfirm }, componentId)
}

export function deleteComponent({ componentId }: ComponentRecord, onDone: () => void): Promise<unknown> {
  return confirm({
    title: t('delete'),
    content: t('components.deleteWarning'),
    okButtonProps: { danger: true },
    async onOk() {
      await componentDelete({ componentId })
      onDone()
      void message.success(t('common.deleteSuccess'))
    },
  })
}
