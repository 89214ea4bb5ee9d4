import { isContinuous } from '@/automation/flow/flow-tree'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { useSavingStore } from '../document/saving-store'
import { useEditorRunStore } from './editor-run-store'
import { staysInFlow } from './insertion'
import { positionsOf } from './targets'

/** The lines are counted after the save: the user can go on editing while it lasts. */
async function saveAndRun(ids: readonly string[], runsOn: boolean): Promise<void> {
  if (!(await staysInFlow(useSavingStore().saveAsShown()))) return
  const lines = positionsOf(ids).map((index) => index + 1)
  if (lines.length > 0) useEditorRunStore().startRun(lines[0], runsOn ? undefined : lines.at(-1))
}

export const runFromNode = (ids: readonly string[]) => saveAndRun(ids.slice(0, 1), true)

export async function runSelection(ids: readonly string[]): Promise<void> {
  if (isContinuous(positionsOf(ids))) await saveAndRun(ids, false)
  else void message.warning(t('flowModel.runNotContinuous'))
}
