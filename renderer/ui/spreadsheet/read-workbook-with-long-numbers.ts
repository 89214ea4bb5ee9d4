import { CFB, read, type WorkBook } from '@e965/xlsx'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'

export const workbookReadOptions = { dense: true, cellNF: true, raw: true }

interface StoredFile {
  name: string
  content: Uint8Array
}

/**
 * Matches whole numbers of 16 or more digits in the XML of a sheet. As JavaScript numbers, they would lose
 * their last digits.
 */
const longNumbers = /(?<! t="\w+")(?: t="n")?(><v>-?\d{16,}<\/v>)/g

/**
 * Matches a formula whose result isn't stored in the file. Python libraries write such formulas, because only
 * Excel can calculate the result.
 */
const uncalculated = /<c(?: [rs]="\w+")*><f[^<]*<\/f>(?:<v ?\/>|<v><\/v>)?<\/c>/

const decoder = new TextDecoder()
const isSheetFile = ({ name }: StoredFile) => /sheet\d+\.xml$/.test(name)
const isInSheet = (files: StoredFile[], pattern: RegExp) =>
  files.some((file) => isSheetFile(file) && decoder.decode(file.content).search(pattern) >= 0)

/**
 * Returns a copy of an xlsx file in which long numbers are stored as texts, so that they keep all digits.
 * Returns undefined if the file contains no long numbers.
 */
function convertLongNumbersToTexts(bytes: Uint8Array, files: StoredFile[]): Uint8Array | undefined {
  if (!isInSheet(files, longNumbers)) return undefined
  const archive: { FileIndex: StoredFile[] } = CFB.read(bytes, { type: 'array' })
  for (const file of archive.FileIndex.filter(isSheetFile)) {
    const text = decoder.decode(file.content).replace(longNumbers, ' t="str"$1')
    file.content = new TextEncoder().encode(text)
  }
  return CFB.write(archive, { type: 'array', fileType: 'zip' })
}

export function readWorkbookWithLongNumbers(bytes: Uint8Array): WorkBook {
  const book: WorkBook & { files?: Record<string, StoredFile> } = read(bytes, {
    ...workbookReadOptions,
    bookFiles: true,
  })
  const files = Object.values(book.files ?? {})
  if (isInSheet(files, uncalculated)) void message.warning(t('components.spreadsheet.openFormulas'), 10)
  const exact = convertLongNumbersToTexts(bytes, files)
  return exact ? read(exact, workbookReadOptions) : book
}
