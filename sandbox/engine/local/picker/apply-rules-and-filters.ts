import type { BatchColumn, ColumnFilterCondition, ColumnProcessRule } from '../../../../common/batch-protocol'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { formatTime, parseTime } from './cell-times'
import { parseRegularExpression } from './web-path'

const unknown = (name: string) => new Failure(t(`沙箱不认识“${name}”`, `The sandbox does not know "${name}"`))

function applyRule(text: string, { processType, parameters }: ColumnProcessRule): string {
  const val = parameters[0]?.val ?? ''
  switch (processType) {
    case 'ExtractNum':
      // Returns the first number in the text. A hyphen after a letter or digit, as in "A-1001", is not a
      // minus sign.
      return /(?:(?<![\p{L}\d])-)?\d+(?:,\d{3})*(?:\.\d+)?/u.exec(text)?.[0].replaceAll(',', '') ?? ''
    case 'Trim':
      return text.trim()
    case 'Replace':
      return parameters.reduce(
        (result, pair) => (pair.text ? result.split(pair.text).join(pair.replaceText ?? '') : result),
        text,
      )
    case 'Prefix':
      return val + text
    case 'Suffix':
      return text + val
    case 'FormatTime': {
      const time = parseTime(text)
      return time ? formatTime(time, val) : text
    }
    case 'Regular': {
      const match = parseRegularExpression(val).exec(text)
      return match?.[1] ?? match?.[0] ?? ''
    }
    default:
      throw unknown(processType)
  }
}

const numberIn = (text: string) => (/\d/.test(text) ? Number(text.replace(/[,\s¥￥$€]/g, '')) : NaN)

/**
 * Compares a cell with the value of a filter. The result is negative, 0 or positive, like in a function for
 * sorting. It is NaN if the value is a number but the cell contains a text. A filter such as "greater than"
 * then doesn't match.
 */
function compare(cell: string, wanted: string): number {
  if (!Number.isNaN(numberIn(wanted))) return numberIn(cell) - numberIn(wanted)
  return cell === wanted ? 0 : cell < wanted ? -1 : 1
}

/**
 * Whether a cell equals the value of a filter. Long numbers, such as ID card numbers, are compared as
 * strings, because JavaScript would round them.
 */
const isSame = (cell: string, wanted: string) =>
  cell === wanted || (wanted.length <= 15 && compare(cell, wanted) === 0)

const since = (cell: string, wanted: string) => Number(parseTime(cell)) - Number(parseTime(wanted))

const operators: Record<string, (cell: string, wanted: string, until: string) => boolean> = {
  '==': isSame,
  '!=': (cell, wanted) => !isSame(cell, wanted),
  '<': (cell, wanted) => compare(cell, wanted) < 0,
  '<=': (cell, wanted) => compare(cell, wanted) <= 0,
  '>': (cell, wanted) => compare(cell, wanted) > 0,
  '>=': (cell, wanted) => compare(cell, wanted) >= 0,
  isnull: (cell) => !cell.trim(),
  notnull: (cell) => !!cell.trim(),
  contains: (cell, wanted) => cell.includes(wanted),
  not_contains: (cell, wanted) => !cell.includes(wanted),
  enumerate: (cell, wanted) => wanted.split(/[,，]/).some((one) => one.trim() === cell),
  startswith: (cell, wanted) => cell.startsWith(wanted),
  not_startswith: (cell, wanted) => !cell.startsWith(wanted),
  endswith: (cell, wanted) => cell.endsWith(wanted),
  not_endswith: (cell, wanted) => !cell.endsWith(wanted),
  time_befor: (cell, wanted) => since(cell, wanted) < 0,
  time_after: (cell, wanted) => since(cell, wanted) > 0,
  time_between: (cell, from, until) => since(cell, from) >= 0 && since(cell, until) <= 0,
}

function passes(cell: string, conditions: ColumnFilterCondition[] = []): boolean {
  const holds = ({ logical, parameter }: ColumnFilterCondition) => {
    const [wanted, until] = [parameter].flat()
    const operator = operators[logical]
    if (!operator) throw unknown(logical)
    return operator(cell, wanted ?? '', until ?? '')
  }
  return conditions[0]?.filterAssociation === 'or' ? conditions.some(holds) : conditions.every(holds)
}

/**
 * Applies the user's rules and filters to the scraped cells. First, rules change the texts of the cells,
 * because filters refer to the changed texts. Then, table filters remove whole rows. Column filters only
 * empty single cells, so that all other cells stay in their rows.
 */
export function applyRulesAndFilters<Cell extends { text: string }>(
  columns: BatchColumn[],
  cells: Cell[][],
): Cell[][] {
  const processed = columns.map(({ colDataProcessConfig = [] }, column) => {
    const rules = colDataProcessConfig.filter(({ isEnable }) => isEnable)
    return (cells[column] ?? []).map((cell) => ({ ...cell, text: rules.reduce(applyRule, cell.text) }))
  })
  const rowCount = Math.max(0, ...processed.map(({ length }) => length))
  const isKept = Array.from({ length: rowCount }, (_, row) =>
    columns.every(({ filterConfig }, column) => passes(processed[column]?.[row]?.text ?? '', filterConfig)),
  )
  return processed.map((all, column) => {
    const shown = (cell: Cell) =>
      passes(cell.text, columns[column]?.colFilterConfig) ? cell : { ...cell, text: '' }
    return all.filter((_, row) => isKept[row]).map(shown)
  })
}
