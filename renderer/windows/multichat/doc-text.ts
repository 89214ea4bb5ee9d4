import { Buffer } from 'buffer'

/** The text of an old Word file. */
export async function docText(bytes: Uint8Array): Promise<string> {
  // The library is made for Node, and takes this from there as soon as it loads.
  globalThis.Buffer ??= Buffer
  const [{ default: WordOleExtractor }, { default: BufferReader }] = await Promise.all([
    import('word-extractor/lib/word-ole-extractor'),
    import('word-extractor/lib/buffer-reader'),
  ])
  const document = await new WordOleExtractor().extract(new BufferReader(Buffer.from(bytes)))
  return document.getBody({ filterUnicode: false })
}
