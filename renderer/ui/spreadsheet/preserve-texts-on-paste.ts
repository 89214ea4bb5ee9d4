import { IClipboardInterfaceService, ISheetClipboardService } from '@univerjs/preset-sheets-core'
import type { ICellData } from '@univerjs/presets'
import { createCell } from './cell-value'
import type { Spreadsheet } from './create-spreadsheet'
import { parseCellText } from './parse-cell-text'

/**
 * Added to the beginning of pasted texts that have to stay texts, because Univer would convert some of them
 * to numbers or dates. `parseMarkedText` removes this character again. Ordinary texts never contain it.
 */
const TEXT_MARK = '\ufdd0'

export const parseMarkedText = (text: string): ICellData | undefined =>
  text.startsWith(TEXT_MARK) ? createCell(text.slice(TEXT_MARK.length)) : undefined

function markText(text: string, isMeantAsText = false): string {
  const value = isMeantAsText ? text : parseCellText(text)
  return typeof value === 'string' ? TEXT_MARK + value : String(value)
}

/**
 * Marks the texts in copied tab-separated fields. Formulas stay unchanged, as do quoted fields, which contain
 * several lines.
 */
const markFields = (text: string) =>
  text.replace(/"(?:[^"]|"")*"(?=[\t\r\n]|$)|[^\t\r\n]+/g, (field) =>
    /^["=]/.test(field) ? field : markText(field),
  )

const TEXT_FORMAT = /mso-number-format:\s*["']?\\@/

/** Returns the CSS classes that a spreadsheet program has given to text cells in the copied HTML. */
function textClasses(page: Document): Set<string> {
  const css = Array.from(page.querySelectorAll('style'), ({ textContent }) => textContent).join('')
  const rules = Array.from(css.matchAll(/\.([\w-]+)\s*\{([^}]*)/g))
  return new Set(rules.flatMap(([, name = '', rule = '']) => (TEXT_FORMAT.test(rule) ? [name] : [])))
}

/**
 * Marks the texts in the cells of copied HTML. If the HTML contains no table, returns an empty string, so
 * that the copied plain text is pasted instead.
 */
function markCells(html: string): string {
  const page = new DOMParser().parseFromString(html, 'text/html')
  const cells = page.querySelectorAll('td, th')
  const classesOfTextCells = textClasses(page)
  for (const cell of cells) {
    const text = cell.textContent.trim()
    if (!text || cell.querySelector('br, :is(p, div, li) ~ :is(p, div, li)')) continue
    const isMeantAsText =
      cell.hasAttribute('x:str') ||
      TEXT_FORMAT.test(cell.getAttribute('style') ?? '') ||
      [...cell.classList].some((name) => classesOfTextCells.has(name))
    cell.textContent = markText(text, isMeantAsText)
  }
  return cells.length ? page.documentElement.outerHTML : ''
}

const markByType: Record<string, ((content: string) => string) | undefined> = {
  'text/html': markCells,
  'text/plain': markFields,
}

interface PlainClipboard {
  read: (options: { unsanitized: string[] }) => Promise<ClipboardItem[]>
}

/**
 * Reads the clipboard with unsanitized HTML. By default, the browser removes the styles that mark a cell as
 * text.
 */
const readUnsanitized = (clipboard: PlainClipboard) => clipboard.read({ unsanitized: ['text/html'] })

/**
 * Makes the sheet paste values as the other program has displayed them. Text cells stay texts, even if they
 * look like a number.
 */
export function preserveTextsOnPaste({ univer }: Spreadsheet): void {
  const injector = univer.__getInjector()
  injector.get(IClipboardInterfaceService).read = () => readUnsanitized(navigator.clipboard)
  const clipboard = injector.get(ISheetClipboardService)
  const [paste, pasteByKey] = [clipboard.paste.bind(clipboard), clipboard.legacyPaste.bind(clipboard)]
  clipboard.legacyPaste = (html = '', text = '', files, ...rest) =>
    pasteByKey(markCells(html), markFields(text), text ? undefined : files, ...rest)
  clipboard.paste = (item, ...rest) => {
    const getType = async (type: string) => {
      const content = await item.getType(type)
      const marked = markByType[type]?.(await content.text())
      return marked === undefined ? content : new Blob([marked], { type })
    }
    return paste({ types: item.types, presentationStyle: item.presentationStyle, getType }, ...rest)
  }
  clipboard.addClipboardHook({
    id: 'covered-cells',
    // Run this hook before Univer's own hooks, which would keep the previous values of cells that are covered
    // by a pasted merged cell.
    priority: -1,
    onPasteCells(_from, _to, cells) {
      cells.forValue((_row, _column, cell) => {
        if (cell.v === undefined && !cell.p) cell.v = null
      })
      return { undos: [], redos: [] }
    },
  })
}
