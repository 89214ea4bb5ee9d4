import { CFB, read, type WorkBook } from '@e965/xlsx'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/foundation/page/feedback'

export const readOptions = { dense: true, cellNF: true, raw: true }

interface StoredFile {
  name: string
  content: Uint8Array
}

/** Programs store whole numbers of any length, of which a plain number would lose the last digits. */
const longNumbers = /(?<! t="\w+")(?: t="n")?(><v>-?\d{16,}<\/v>)/g

/** A formula that nobody has worked out yet: Python leaves that to Excel. */
const openFormula = /<c(?: [rs]="\w+")*><f[^<]*<\/f>(?:<v ?\/>|<v><\/v>)?<\/c>/

const decoder = new TextDecoder()
const isSheet = ({ name }: StoredFile) => /sheet\d+\.xml$/.test(name)
const hasIn = (files: StoredFile[], pattern: RegExp) =>
  files.some((file) => isSheet(file) && decoder.decode(file.content).search(pattern) >= 0)

/** The bytes of an xlsx file with its long numbers as texts; none where it has no such number. */
function withExactNumbers(bytes: Uint8Array, files: StoredFile[]): Uint8Array | undefined {
  if (!hasIn(files, longNumbers)) return undefined
  const archive: { FileIndex: StoredFile[] } = CFB.read(bytes, { type: 'array' })
  for (const file of archive.FileIndex.filter(isSheet)) {
    const text = decoder.decode(file.content).replace(longNumbers, ' t="str"$1')
    file.content = new TextEncoder().encode(text)
  }
  return CFB.write(archive, { type: 'array', fileType: 'zip' })
}

export function readExactly(bytes: Uint8Array): WorkBook {
  const book: WorkBook & { files?: Record<string, StoredFile> } = read(bytes, {
    ...readOptions,
    bookFiles: true,
  })
  const files = Object.values(book.files ?? {})
  if (hasIn(files, openFormula)) void message.warning(t('components.spreadsheet.openFormulas'), 10)
  const exact = withExactNumbers(bytes, files)
  return exact ? read(exact, readOptions) : book
}
