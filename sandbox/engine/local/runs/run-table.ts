import { writeFileSync } from 'node:fs'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Sheet } from '../../state/rows/data-table'
import type { State } from '../../state/state'
import { getSheets, writeCell } from './sheets'

const SAVE_MS = 200
/**
 * Maximum number of rows in a data table. The sandbox engine always stores the whole table, and can't handle
 * any requests while it does so.
 */
const MOST_ROWS = 100_000

/** The data table of a running robot. Changes are made in memory, and are stored several times per second. */
export class RunTable {
  isChanged = false
  private unsaved?: Sheet[]
  private timer?: NodeJS.Timeout

  constructor(
    private readonly state: State,
    private readonly robotId: string,
    private readonly saved: () => void,
  ) {}

  private get sheets(): Sheet[] {
    return this.unsaved ?? getSheets(this.state, this.robotId)
  }

  get rows(): readonly (readonly unknown[])[] {
    return this.sheets[0]?.data ?? []
  }

  /** Number of rows up to the last row that isn't empty. */
  get filledRows(): number {
    return this.rows.findLastIndex((cells) => cells.some((cell) => (cell ?? '') !== '')) + 1
  }

  write(row: number, column: number, value: unknown): void {
    if (row >= MOST_ROWS) {
      throw new Failure(
        t(`沙箱的数据表格最多 ${MOST_ROWS} 行`, `The sandbox's data table takes ${MOST_ROWS} rows at most`),
      )
    }
    writeCell(this.sheetToChange(), row, column, value)
  }

  clear(): void {
    this.sheetToChange().data = []
  }

  save(): void {
    clearTimeout(this.timer)
    // If the user has deleted the robot during the run, don't store its data table again.
    if (!this.unsaved || !this.state.robots.has(this.robotId)) return
    this.state.dataTables.put({ id: this.robotId, sheets: this.unsaved })
    this.unsaved = undefined
    this.saved()
  }

  async writeWorkbook(file: string): Promise<void> {
    const { utils, write } = await import('@e965/xlsx')
    const book = utils.book_new()
    for (const { name, data } of this.sheets) {
      utils.book_append_sheet(book, utils.aoa_to_sheet(data, { dense: true }), name)
    }
    writeFileSync(file, write(book, { type: 'buffer', bookType: 'xlsx' }))
  }

  private sheetToChange(): Sheet {
    this.isChanged = true
    if (!this.unsaved) this.timer = setTimeout(() => this.save(), SAVE_MS)
    this.unsaved ??= this.sheets.map(({ name, data }) => ({ name, data: data.map((cells) => [...cells]) }))
    return this.unsaved[0]!
  }
}
