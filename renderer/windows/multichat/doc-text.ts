import { Buffer } from 'buffer'

/** Extracts the text of an old Word file (`.doc`). */
export async function extractDocText(bytes: Uint8Array): Promise<string> {
  // The library was written for Node.js. It needs the global variable `Buffer` as soon as it's imported.
  globalThis.Buffer ??= Buffer
  const [{ default: WordOleExtractor }, { default: BufferReader }] = await Promise.all([
    import('word-extractor/lib/word-ole-extractor'),
    import('word-extractor/lib/buffer-reader'),
  ])
  const document = await new WordOleExtractor().extract(new BufferReader(Buffer.from(bytes)))
  return document.getBody({ filterUnicode: false })
}
