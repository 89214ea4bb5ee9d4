import { onPageEvent } from '@/foundation/page/event-bus'
import { protectTypedFields, useModal } from '@/ui'
import { useFlowStore } from '../../project/document/flow-store'
import { useProcessStore } from '../../project/document/process-store'

/**
 * Protects the text that the user types in a dialog for a single parameter. Warns the user before the text is
 * lost, and restores the text after the session has expired. Also closes the dialog when the robot is closed.
 */
export function useParameterDialogProtection(parameter: string, form: { title: string }): void {
  const modal = useModal()
  const { project } = useProcessStore()
  const { activeAtom } = useFlowStore()
  const record = `row ${project.id} ${activeAtom?.id} ${parameter}`
  protectTypedFields({ record, fields: () => form, name: () => form.title })
  onPageEvent('project-closed', () => modal.close())
}
