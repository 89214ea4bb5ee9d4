import { IClipboardInterfaceService, ISheetClipboardService } from '@univerjs/preset-sheets-core'
import type { ICellData } from '@univerjs/presets'
import { createCell } from './cell-value'
import type { Spreadsheet } from './create-spreadsheet'
import { parseCellText } from './parse-cell-text'

/**
 * Marks a pasted text that has to stay a text, because Univer would convert texts such as 0571 to numbers.
 * `createTextCellIfMarked` removes this character again. Ordinary texts never contain it.
 */
const TEXT_MARK = '\ufdd0'

export const createTextCellIfMarked = (text: string): ICellData | undefined =>
  text.startsWith(TEXT_MARK) ? createCell(text.slice(TEXT_MARK.length)) : undefined

function markText(text: string, isMeantAsText = false): string {
  const value = isMeantAsText ? text : parseCellText(text)
  return typeof value === 'string' ? TEXT_MARK + value : String(value)
}

/**
 * Adds `TEXT_MARK` to the texts in copied rows, so that they stay texts when they are pasted. The fields of a
 * row are separated by tabs. Formulas aren't marked, and neither are fields in quotation marks, which contain
 * several lines.
 */
const markFields = (text: string) =>
  text.replace(/"(?:[^"]|"")*"(?=[\t\r\n]|$)|[^\t\r\n]+/g, (field) =>
    /^["=]/.test(field) ? field : markText(field),
  )

const TEXT_FORMAT = /mso-number-format:\s*["']?\\@/

/** Returns the CSS classes that mark text cells in HTML that was copied from a spreadsheet program. */
function textClasses(page: Document): Set<string> {
  const css = Array.from(page.querySelectorAll('style'), ({ textContent }) => textContent).join('')
  const rules = Array.from(css.matchAll(/\.([\w-]+)\s*\{([^}]*)/g))
  return new Set(rules.flatMap(([, name = '', rule = '']) => (TEXT_FORMAT.test(rule) ? [name] : [])))
}

/**
 * Adds `TEXT_MARK` to the texts in the table cells of copied HTML. Returns an empty string if the HTML
 * contains no table: then the copied plain text is pasted instead.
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
 * Reads the clipboard, including the CSS styles of copied HTML. By default, the browser removes these styles,
 * but they say which cells contain texts.
 */
const readUnsanitized = (clipboard: PlainClipboard) => clipboard.read({ unsanitized: ['text/html'] })

/**
 * Makes the spreadsheet paste values exactly as they were displayed in the program from which the user has
 * copied them. Texts stay texts, even if they look like a number, such as 0571.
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
    // If a merged cell is pasted, it covers other cells. Run this hook before Univer's own hooks, which would
    // keep the previous values of the covered cells.
    priority: -1,
    onPasteCells(_from, _to, cells) {
      cells.forValue((_row, _column, cell) => {
        if (cell.v === undefined && !cell.p) cell.v = null
      })
      return { undos: [], redos: [] }
    },
  })
}
