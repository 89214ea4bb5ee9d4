import { CFB, read, type WorkBook } from '@e965/xlsx'

export const readOptions = { dense: true, cellNF: true, raw: true }

interface StoredFile {
  name: string
  content: Uint8Array
}

/** Programs store whole numbers of any length, of which a plain number would lose the last digits. */
const longNumbers = /(?<! t="\w+")(?: t="n")?(><v>-?\d{16,}<\/v>)/g

/** The bytes of an xlsx file with its long numbers as texts; none where it has no such number. */
function withExactNumbers(bytes: Uint8Array, files: StoredFile[]): Uint8Array | undefined {
  const decoder = new TextDecoder()
  const isSheet = ({ name }: StoredFile) => /sheet\d+\.xml$/.test(name)
  const hasLongNumbers = (file: StoredFile) =>
    isSheet(file) && decoder.decode(file.content).search(longNumbers) >= 0
  if (!files.some(hasLongNumbers)) return undefined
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
  const exact = withExactNumbers(bytes, Object.values(book.files ?? {}))
  return exact ? read(exact, readOptions) : book
}
