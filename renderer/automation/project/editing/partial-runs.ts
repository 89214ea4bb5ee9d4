import { isContinuous } from '@/automation/flow/flow-tree'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { useSavingStore } from '../document/saving-store'
import { useEditorRunStore } from './editor-run-store'
import { isFlowStillActiveAfter } from './insertion'
import { getNodePositions } from './node-positions'

/**
 * Saves the robot and runs a part of the active flow. The line numbers are determined after the save, because
 * the user may edit the flow while it is being saved.
 */
async function saveAndRun(ids: readonly string[], runsToEnd: boolean): Promise<void> {
  if (!(await isFlowStillActiveAfter(useSavingStore().saveBeforeRun()))) return
  const lines = getNodePositions(ids).map((index) => index + 1)
  if (lines.length > 0) useEditorRunStore().startRun(lines[0], runsToEnd ? undefined : lines.at(-1))
}

export const runFromNode = (ids: readonly string[]) => saveAndRun(ids.slice(0, 1), true)

export async function runSelection(ids: readonly string[]): Promise<void> {
  if (isContinuous(getNodePositions(ids))) await saveAndRun(ids, false)
  else void message.warning(t('flowModel.runNotContinuous'))
}
