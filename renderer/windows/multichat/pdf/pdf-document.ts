import {
  getDocument,
  GlobalWorkerOptions,
  type PDFDocumentLoadingTask,
  type PDFDocumentProxy,
} from 'pdfjs-dist/legacy/build/pdf.mjs'
import workerAddress from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url'

GlobalWorkerOptions.workerSrc ||= workerAddress

/**
 * The addresses of the PDF library's data files. Without the character maps, Chinese files without embedded
 * fonts would have no text. The decoders are needed for scanned pages.
 */
const dataAddresses = import.meta.glob<string>(
  '../../../../node_modules/pdfjs-dist/{cmaps/*.bcmap,standard_fonts/*.pfb,wasm/*.wasm}',
  { query: '?url&no-inline', import: 'default', eager: true, exhaustive: true },
)

class BundledData {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const address = Object.entries(dataAddresses).find(([path]) => path.endsWith(`/${filename}`))?.[1]
    if (!address) throw new Error(`${filename} is not a part of the client`)
    return new Uint8Array(await (await fetch(address)).arrayBuffer())
  }
}

/** Opens a PDF file. The library's worker takes over the memory of the bytes, so it gets a copy. */
export const openPdf = (bytes: Uint8Array): PDFDocumentLoadingTask =>
  getDocument({ data: bytes.slice(), isEvalSupported: false, BinaryDataFactory: BundledData })

async function pageText(document: PDFDocumentProxy, number: number): Promise<string> {
  const { items } = await (await document.getPage(number)).getTextContent()
  return items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : '')).join('')
}

export async function extractPdfText(bytes: Uint8Array): Promise<string> {
  const opening = openPdf(bytes)
  try {
    const document = await opening.promise
    const pages = []
    for (let number = 1; number <= document.numPages; number++) pages.push(await pageText(document, number))
    return pages.join('\n\n')
  } finally {
    await opening.destroy()
  }
}
