/**
 * Declares types for two inner modules of the `word-extractor` library, limited to the calls that
 * the text extraction for `.doc` files makes.
 */
declare module 'word-extractor/lib/buffer-reader' {
  export default class BufferReader {
    constructor(bytes: Uint8Array)
  }
}

declare module 'word-extractor/lib/word-ole-extractor' {
  import type BufferReader from 'word-extractor/lib/buffer-reader'

  export default class WordOleExtractor {
    extract(reader: BufferReader): Promise<{ getBody(options: { filterUnicode: boolean }): string }>
  }
}
