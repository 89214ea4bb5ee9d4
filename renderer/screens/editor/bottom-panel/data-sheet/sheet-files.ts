/*
 * Moves data between spreadsheet files and the data table's workbook. An import reads an Excel
 * file and hands its rows to a dialog, while an export turns the workbook into CSV or Excel
 * content and saves it through the platform. Both catch their errors and display a message, so
 * callers need not handle a rejection.
 */
import { t } from '@/foundation/i18n/i18n'
import { utilsManager } from '@/foundation/platform/platform'
import { defineModal, message, sheetUtils, type WorkbookSnapshot } from '@/ui'
import { CSV_PREFIX, getSheetRows } from '@/ui/spreadsheet/sheet-utils'
import type { SheetRows } from '@/ui/spreadsheet/workbook'

const importDialog = defineModal<{ sheets: SheetRows[] }>(() => import('./ImportDialog.vue'))

export async function importExcelIntoDataTable(beforeReading: () => Promise<void>): Promise<void> {
  try {
    // The dialog isn't awaited. The returned promise resolves once the file has been read, and the
    // `catch` below doesn't cover what happens in the dialog later.
    void importDialog.open({ sheets: getSheetRows(await sheetUtils.importExcelFile(beforeReading)) })
  } catch (error) {
    console.warn(error)
    void message.error(t('sheet.importFailed'))
  }
}

/**
 * Byte order mark for CSV files. Without this mark, spreadsheet programs do not recognise UTF-8, and display
 * Chinese text incorrectly.
 */
const UTF8_MARK = '\ufeff'

async function createCsv(workbook: WorkbookSnapshot): Promise<string> {
  // One text per sheet. Each loses its first `CSV_PREFIX.length` characters, and the rest is
  // joined with line breaks, so that the file has a single mark at its very start.
  const texts = Object.values(await sheetUtils.exportToCsvFile(workbook))
  return UTF8_MARK + texts.map((text) => text.slice(CSV_PREFIX.length)).join('\n')
}

export async function exportWorkbook(
  workbook: WorkbookSnapshot | undefined,
  fileType: 'csv' | 'xlsx',
): Promise<void> {
  if (!workbook) return
  try {
    const content = await (fileType === 'csv' ? createCsv(workbook) : sheetUtils.exportToExcelFile(workbook))
    // If `saveFile` resolves to a falsy value, nothing was reported as saved, so no message
    // appears.
    if (await utilsManager.saveFile(`data.${fileType}`, content)) {
      void message.success(t('common.operationSuccess'))
    }
  } catch (error) {
    void message.error(
      `${t('sheet.exportFailed')}: ${error instanceof Error ? error.message : String(error)}`,
    )
  }
}
