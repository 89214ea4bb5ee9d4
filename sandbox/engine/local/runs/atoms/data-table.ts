import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import type { AtomTable, Step } from '../interpreter/step'
import { asList, asText, looksLikeNumber } from '../interpreter/values'

/** Converts the number of a row or column, counted from 1, to an index, counted from 0. */
function toIndex(number: number, text: string): number {
  if (Number.isInteger(number) && number >= 1) return number - 1
  throw new Failure(t(`没有“${text}”这一行或列`, `There is no row or column "${text}"`))
}

async function rowOf(step: Step, key = 'row'): Promise<number> {
  const row = await step.number(key)
  return toIndex(row, String(row))
}

async function columnOf(step: Step): Promise<number> {
  const name = (await step.text('column')).trim().toUpperCase()
  const byLetters = () => [...name].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0)
  return toIndex(/^[A-Z]+$/.test(name) ? byLetters() : Number(name), name)
}

/**
 * Converts a value for a cell of the data table. As in any spreadsheet, a text such as "12" becomes a number.
 * The text "1.50" stays a text, because the number would lose its last digit.
 */
export function toCellValue(value: unknown): unknown {
  if (looksLikeNumber(value) && String(Number(value)) === String(value)) return Number(value)
  return typeof value === 'boolean' ? value : asText(value) || null
}

const isCode = (text: string) => /^-?\d+(\.\d+)?$/.test(text) && !looksLikeNumber(text)

/**
 * Converts the texts of a scraped column to values for the data table. If the column contains a code such as
 * "007", all numbers remain texts. Otherwise, a sum of the column would leave out the codes without anybody
 * noticing.
 */
export function toColumnValues(cellTexts: readonly string[]): unknown[] {
  const holdsCodes = cellTexts.some(isCode)
  return cellTexts.map((text) => (looksLikeNumber(text) && !holdsCodes ? Number(text) : text || null))
}

export const dataTableAtoms: AtomTable = {
  'DataTable.write_cell': {
    act: async (step) =>
      step.host.table.write(await rowOf(step), await columnOf(step), toCellValue(await step.value('value'))),
  },
  'DataTable.read_cell': {
    async act(step) {
      const [row, column] = [await rowOf(step), await columnOf(step)]
      step.set('cell', step.host.table.rows[row]?.[column] ?? '')
    },
  },
  'DataTable.append_row': {
    async act(step) {
      const { table } = step.host
      const cells = asList(await step.value('cells'))
      const row = table.filledRows
      cells.forEach((cell, column) => table.write(row, column, toCellValue(cell)))
      step.set('row_number', row + 1)
    },
  },
  'DataTable.clear': { act: (step) => step.host.table.clear() },
  'DataTable.loop_data_table': {
    async *rounds(step) {
      const { table } = step.host
      const count = table.filledRows
      const width = table.rows.reduce((widest, cells) => Math.max(widest, cells.length), 0)
      for (let row = await rowOf(step, 'start_row'); row < count; row++) {
        step.set('row_number', row + 1)
        yield step.set(
          'cells',
          Array.from({ length: width }, (_, column) => table.rows[row]?.[column] ?? ''),
        )
      }
    },
  },
}
