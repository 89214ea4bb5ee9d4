import { IClipboardInterfaceService, ISheetClipboardService } from '@univerjs/preset-sheets-core'
import type { ICellData } from '@univerjs/presets'
import { cellOf } from './cell-value'
import type { Engine } from './engine'
import { valueOfText } from './typed-value'

/** Leads a pasted text through the engine, which would read numbers and dates into it. No other text holds this. */
const TEXT_MARK = '\ufdd0'

export const markedText = (text: string): ICellData | undefined =>
  text.startsWith(TEXT_MARK) ? cellOf(text.slice(TEXT_MARK.length)) : undefined

function mark(text: string, isMeantAsText = false): string {
  const value = isMeantAsText ? text : valueOfText(text)
  return typeof value === 'string' ? TEXT_MARK + value : String(value)
}

/** Formulas, and what stands in quotes because it has several lines, go as they are. */
const markFields = (text: string) =>
  text.replace(/"(?:[^"]|"")*"(?=[\t\r\n]|$)|[^\t\r\n]+/g, (field) =>
    /^["=]/.test(field) ? field : mark(field),
  )

const TEXT_FORMAT = /mso-number-format:\s*["']?\\@/

/** The classes that spreadsheet programs give to the cells that they hold as texts. */
function textClasses(page: Document): Set<string> {
  const css = Array.from(page.querySelectorAll('style'), ({ textContent }) => textContent).join('')
  const rules = Array.from(css.matchAll(/\.([\w-]+)\s*\{([^}]*)/g))
  return new Set(rules.flatMap(([, name = '', rule = '']) => (TEXT_FORMAT.test(rule) ? [name] : [])))
}

/** None of a page without a table: its plain text says the same. */
function markCells(html: string): string {
  const page = new DOMParser().parseFromString(html, 'text/html')
  const cells = page.querySelectorAll('td, th')
  const ofTexts = textClasses(page)
  for (const cell of cells) {
    const text = cell.textContent.trim()
    if (!text || cell.querySelector('br, :is(p, div, li) ~ :is(p, div, li)')) continue
    const isMeantAsText =
      cell.hasAttribute('x:str') ||
      TEXT_FORMAT.test(cell.getAttribute('style') ?? '') ||
      [...cell.classList].some((name) => ofTexts.has(name))
    cell.textContent = mark(text, isMeantAsText)
  }
  return cells.length ? page.documentElement.outerHTML : ''
}

const markBy: Record<string, ((content: string) => string) | undefined> = {
  'text/html': markCells,
  'text/plain': markFields,
}

interface PlainClipboard {
  read: (options: { unsanitized: string[] }) => Promise<ClipboardItem[]>
}

/** By itself the browser leaves out what marks a cell as a text. */
const readAsCopied = (clipboard: PlainClipboard) => clipboard.read({ unsanitized: ['text/html'] })

/** Has the sheet take over what is pasted as it was shown, and as a text what was one. */
export function keepPastedTexts({ univer }: Engine): void {
  const injector = univer.__getInjector()
  injector.get(IClipboardInterfaceService).read = () => readAsCopied(navigator.clipboard)
  const clipboard = injector.get(ISheetClipboardService)
  const [paste, pasteByKey] = [clipboard.paste.bind(clipboard), clipboard.legacyPaste.bind(clipboard)]
  clipboard.legacyPaste = (html = '', text = '', files, ...rest) =>
    pasteByKey(markCells(html), markFields(text), text ? undefined : files, ...rest)
  clipboard.paste = (item, ...rest) => {
    const getType = async (type: string) => {
      const content = await item.getType(type)
      const marked = markBy[type]?.(await content.text())
      return marked === undefined ? content : new Blob([marked], { type })
    }
    return paste({ types: item.types, presentationStyle: item.presentationStyle, getType }, ...rest)
  }
  clipboard.addClipboardHook({
    id: 'covered-cells',
    // Before the engine makes its steps of them: it leaves what stands under a merged cell.
    priority: -1,
    onPasteCells(_from, _to, cells) {
      cells.forValue((_row, _column, cell) => {
        if (cell.v === undefined && !cell.p) cell.v = null
      })
      return { undos: [], redos: [] }
    },
  })
}
