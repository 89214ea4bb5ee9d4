import { uniq } from 'es-toolkit'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { useFlowStore } from '../document/flow-store'

/**
 * Returns the indexes of the given actions in the active flow, in ascending order. Actions of other flows are
 * ignored.
 */
export const getNodePositions = (nodeIds: readonly string[]): number[] =>
  uniq(nodeIds)
    .map(useFlowStore().indexOfNode)
    .filter((index) => index >= 0)
    .sort((a, b) => a - b)

/**
 * Returns whether the positions contain only complete blocks, such as an If together with its End If. If not,
 * shows a warning to the user.
 */
export function checkBlocksAreComplete(positions: readonly number[], tree = useFlowStore().tree): boolean {
  const areWhole = tree.areWholeBlocks(positions)
  if (!areWhole) void message.warning(t('arrange.hasUnselectedChildNodes'))
  return areWhole
}
