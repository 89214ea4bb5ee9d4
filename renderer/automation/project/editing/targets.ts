import { uniq } from 'es-toolkit'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'
import { useFlowStore } from '../document/flow-store'

/** The positions of those that are in the active process, from the top down. */
export const positionsOf = (ids: readonly string[]) =>
  uniq(ids)
    .map(useFlowStore().indexOfNode)
    .filter((index) => index >= 0)
    .sort((a, b) => a - b)

/** Warns when an operation would tear a block apart. */
export function areWholeBlocks(positions: readonly number[], tree = useFlowStore().tree): boolean {
  const areWhole = tree.holdsWholeBlocks(positions)
  if (!areWhole) void message.warning(t('arrange.hasUnselectedChildNodes'))
  return areWhole
}
