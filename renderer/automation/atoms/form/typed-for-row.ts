import { useTypedForm } from '@/account/typed-form'
import { onPageEvent } from '@/foundation/page/event-bus'
import { useModal } from '@/foundation/page/modals'
import { useFlowStore } from '../../project/document/flow-store'
import { useProcessStore } from '../../project/document/process-store'

/** `useTypedForm` for a dialog that edits a parameter of the active row, and that goes with the open robot. */
export function useTypedForRow(parameter: string, form: { title: string }): void {
  const modal = useModal()
  const { project } = useProcessStore()
  const { activeAtom } = useFlowStore()
  useTypedForm(`row ${project.id} ${activeAtom?.id} ${parameter}`, () => form)
  onPageEvent('project-closed', () => modal.close())
}
