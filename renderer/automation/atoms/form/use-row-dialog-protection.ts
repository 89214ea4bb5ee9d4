import { onPageEvent } from '@/foundation/page/event-bus'
import { protectTypedFields, useModal } from '@/ui'
import { useFlowStore } from '../../project/document/flow-store'
import { useProcessStore } from '../../project/document/process-store'

/**
 * For dialogs that edit a long parameter of the active row. Protects the typed text: the user is warned
 * before it is lost, and it is restored after an expired session. Closes the dialog when the robot is closed.
 */
export function useRowDialogProtection(parameter: string, form: { title: string }): void {
  const modal = useModal()
  const { project } = useProcessStore()
  const { activeAtom } = useFlowStore()
  const record = `row ${project.id} ${activeAtom?.id} ${parameter}`
  protectTypedFields({ record, fields: () => form, name: () => form.title })
  onPageEvent('project-closed', () => modal.close())
}
