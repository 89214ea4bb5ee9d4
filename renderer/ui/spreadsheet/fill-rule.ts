import { IAutoFillService } from '@univerjs/preset-sheets-core'
import { Direction, type ICellData, type Nullable } from '@univerjs/presets'
import { cellOf, textIn } from './cell-value'
import type { Engine } from './engine'
import { countableIn, extendSeries } from './text-series'

const textOf = (cell: Nullable<ICellData>) => (cell && typeof cell.v !== 'number' && textIn(cell)) || ''
const frameOf = (cell: Nullable<ICellData>) => countableIn(textOf(cell))?.frame

/** The fill handle counts texts on. The engine's own rule makes numbers of them, which hold no identity number. */
export function countTextsExactly({ univer }: Engine): void {
  univer
    .__getInjector()
    .get(IAutoFillService)
    .registerRule({
      type: 'text',
      // Before the engine's own rule for texts, and after those for formulas and numbers.
      priority: 950,
      match: (cell) => frameOf(cell) !== undefined,
      isContinue: ({ type, cellData }, next) => type === 'text' && frameOf(cellData) === frameOf(next),
      applyFunctions: {
        SERIES: ({ data }, count, direction) =>
          extendSeries(
            data.map(textOf),
            count,
            direction === Direction.UP || direction === Direction.LEFT,
          ).map(cellOf),
      },
    })
}
