import { uniq } from 'es-toolkit'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { useFlowStore } from '../document/flow-store'

/**
 * Returns the positions of the given nodes in the active process, in ascending order. Nodes of other
 * processes are ignored.
 */
export const getNodePositions = (ids: readonly string[]) =>
  uniq(ids)
    .map(useFlowStore().indexOfNode)
    .filter((index) => index >= 0)
    .sort((a, b) => a - b)

/** Returns whether the positions contain only complete blocks. If not, the user sees a warning. */
export function checkWholeBlocks(positions: readonly number[], tree = useFlowStore().tree): boolean {
  const areWhole = tree.areWholeBlocks(positions)
  if (!areWhole) void message.warning(t('arrange.hasUnselectedChildNodes'))
  return areWhole
}
