import { ISheetClipboardService } from '@univerjs/preset-sheets-core'
import type { Engine } from './engine'
import { textOnlyIn } from './typed-value'

/** Has Excel, and another robot's table, take a copied text for one: it would cut digits off an identity number. */
export function markCopiedTexts({ univer, univerAPI }: Engine): void {
  univer
    .__getInjector()
    .get(ISheetClipboardService)
    .addClipboardHook({
      id: 'copied-texts',
      onCopyCellStyle(row, column) {
        const cell = univerAPI.getActiveWorkbook()?.getActiveSheet().getSheet().getCell(row, column)
        return cell && textOnlyIn(cell) ? { style: String.raw`mso-number-format:'\@'` } : null
      },
    })
}
