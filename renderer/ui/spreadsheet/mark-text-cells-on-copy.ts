import { ISheetClipboardService } from '@univerjs/preset-sheets-core'
import type { Spreadsheet } from './create-spreadsheet'
import { getConvertibleText } from './parse-cell-text'

/**
 * When the user copies cells, marks texts such as identity numbers as text in the clipboard. Without this
 * mark, Excel would convert an identity number to a number, and its last digits would be lost.
 */
export function markTextCellsOnCopy({ univer, univerAPI }: Spreadsheet): void {
  univer
    .__getInjector()
    .get(ISheetClipboardService)
    .addClipboardHook({
      id: 'copied-texts',
      onCopyCellStyle(row, column) {
        const cell = univerAPI.getActiveWorkbook()?.getActiveSheet().getSheet().getCell(row, column)
        return cell && getConvertibleText(cell) ? { style: String.raw`mso-number-format:'\@'` } : null
      },
    })
}
