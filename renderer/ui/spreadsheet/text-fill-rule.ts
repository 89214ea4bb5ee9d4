import { IAutoFillService } from '@univerjs/preset-sheets-core'
import { Direction, type ICellData, type Nullable } from '@univerjs/presets'
import { createCell, getCellText } from './cell-value'
import type { Spreadsheet } from './create-spreadsheet'
import { findNumberOrDate, extendTextSeries } from './text-series'

const getText = (cell: Nullable<ICellData>) => (cell && typeof cell.v !== 'number' && getCellText(cell)) || ''
const getSurroundingText = (cell: Nullable<ICellData>) => findNumberOrDate(getText(cell))?.surroundingText

/**
 * When the user drags the corner of a selection to fill more cells, continues a series of texts, such as
 * 0571, 0572. Univer's own rule would convert the texts to numbers, which can't hold all digits of an
 * identity number.
 */
export function addTextFillRule({ univer }: Spreadsheet): void {
  univer
    .__getInjector()
    .get(IAutoFillService)
    .registerRule({
      type: 'text',
      // Univer uses the rule with the highest priority that matches. This rule has to come before Univer's
      // own rule for texts, but after its rules for formulas and numbers.
      priority: 950,
      match: (cell) => getSurroundingText(cell) !== undefined,
      isContinue: ({ type, cellData }, next) =>
        type === 'text' && getSurroundingText(cellData) === getSurroundingText(next),
      applyFunctions: {
        SERIES: ({ data }, count, direction) =>
          extendTextSeries(
            data.map(getText),
            count,
            direction === Direction.UP || direction === Direction.LEFT,
          ).map(createCell),
      },
    })
}
