import { IAutoFillService } from '@univerjs/preset-sheets-core'
import { Direction, type ICellData, type Nullable } from '@univerjs/presets'
import { cellOf, textIn } from './cell-value'
import type { Engine } from './engine'
import { countableIn, extendSeries } from './text-series'

const getText = (cell: Nullable<ICellData>) => (cell && typeof cell.v !== 'number' && textIn(cell)) || ''
const getSurroundingText = (cell: Nullable<ICellData>) => countableIn(getText(cell))?.frame

/**
 * Lets the fill handle continue a series of texts, such as 0571, 0572. Univer's own rule would convert the
 * texts to numbers, which can't hold all digits of an identity number.
 */
export function countTextsExactly({ univer }: Engine): void {
  univer
    .__getInjector()
    .get(IAutoFillService)
    .registerRule({
      type: 'text',
      // This priority is higher than that of Univer's own rule for texts, but lower than that of its rules
      // for formulas and numbers.
      priority: 950,
      match: (cell) => getSurroundingText(cell) !== undefined,
      isContinue: ({ type, cellData }, next) =>
        type === 'text' && getSurroundingText(cellData) === getSurroundingText(next),
      applyFunctions: {
        SERIES: ({ data }, count, direction) =>
          extendSeries(
            data.map(getText),
            count,
            direction === Direction.UP || direction === Direction.LEFT,
          ).map(cellOf),
      },
    })
}
