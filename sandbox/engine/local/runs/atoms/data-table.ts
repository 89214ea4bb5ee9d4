import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import type { AtomTable, Step } from '../interpreter/step'
import { asList, asText, looksLikeNumber } from '../interpreter/values'

/** From a user's count to a position from 0. */
function position(counted: number, text: string): number {
  if (Number.isInteger(counted) && counted >= 1) return counted - 1
  throw new Failure(t(`没有“${text}”这一行或列`, `There is no row or column "${text}"`))
}

async function rowOf(step: Step, key = 'row'): Promise<number> {
  const row = await step.number(key)
  return position(row, String(row))
}

async function columnOf(step: Step): Promise<number> {
  const name = (await step.text('column')).trim().toUpperCase()
  const byLetters = () => [...name].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0)
  return position(/^[A-Z]+$/.test(name) ? byLetters() : Number(name), name)
}

/** A typed or answered "12" becomes a number, as in any spreadsheet; "1.50" would lose its last digit and stays. */
export function cellOf(value: unknown): unknown {
  if (looksLikeNumber(value) && String(Number(value)) === String(value)) return Number(value)
  return typeof value === 'boolean' ? value : asText(value) || null
}

const isCode = (text: string) => /^-?\d+(\.\d+)?$/.test(text) && !looksLikeNumber(text)

/** Scraped cells of one column are of one kind, or a sum would leave out some. Among codes none is a number. */
export function columnOfCells(texts: readonly string[]): unknown[] {
  const holdsCodes = texts.some(isCode)
  return texts.map((text) => (looksLikeNumber(text) && !holdsCodes ? Number(text) : text || null))
}

export const dataTableAtoms: AtomTable = {
  'DataTable.write_cell': {
    act: async (step) =>
      step.host.table.write(await rowOf(step), await columnOf(step), cellOf(await step.value('value'))),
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
      cells.forEach((cell, column) => table.write(row, column, cellOf(cell)))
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
