import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { Failure } from './failure'
import { newId } from './new-id'
import { writeWhole } from './write-file'

export type Row<Fields> = Readonly<Fields> & { readonly id: string }

/**
 * Rows of one kind, oldest first. Each row is a file of its own: a change costs what has changed, and is on the
 * disk when the call returns.
 */
export class Table<Fields extends object> {
  /** Nothing was ever stored here: the time to put in what a fresh machine should show. */
  readonly isNew: boolean
  private readonly rows = new Map<string, Row<Fields>>()
  private readonly removalListeners: ((row: Row<Fields>) => void)[] = []

  constructor(private readonly folder: string) {
    this.isNew = !existsSync(folder)
    if (this.isNew) return
    const files = readdirSync(folder).filter((file) => file.endsWith('.json'))
    for (const file of files.sort()) this.load(join(folder, file))
  }

  /** Rows go together with the row of `owner` whose id they hold under `key`. */
  ownedBy<Owner extends object>(owner: Table<Owner>, key: keyof Row<Fields>): this {
    owner.onRemoved(({ id }) => this.removeWhere((row) => row[key] === id))
    return this
  }

  onRemoved(listener: (row: Row<Fields>) => void): void {
    this.removalListeners.push(listener)
  }

  all(): Row<Fields>[] {
    return [...this.rows.values()]
  }

  where(matches: (row: Row<Fields>) => boolean): Row<Fields>[] {
    return this.all().filter(matches)
  }

  find(matches: (row: Row<Fields>) => boolean): Row<Fields> | undefined {
    return this.all().find(matches)
  }

  has(id: string): boolean {
    return this.rows.has(id)
  }

  get(id: string): Row<Fields> {
    const row = this.rows.get(id)
    if (!row) throw new Failure({ 'zh-CN': '内容不存在或已被删除', 'en-US': 'This no longer exists' })
    return row
  }

  add(fields: Fields): Row<Fields> {
    return this.put({ ...fields, id: newId() })
  }

  change(id: string, changes: Partial<Fields>): Row<Fields> {
    return this.put({ ...this.get(id), ...changes })
  }

  copy(id: string, changes: Partial<Fields>): Row<Fields> {
    return this.put({ ...this.get(id), ...changes, id: newId() })
  }

  /** Adds the row, or replaces the one with its id. */
  put(row: Row<Fields>): Row<Fields> {
    writeWhole(this.fileOf(row.id), JSON.stringify(row))
    this.rows.set(row.id, row)
    return row
  }

  remove(id: string): void {
    const row = this.rows.get(id)
    if (!row) return
    rmSync(this.fileOf(id), { force: true })
    this.rows.delete(id)
    for (const listener of this.removalListeners) listener(row)
  }

  removeWhere(matches: (row: Row<Fields>) => boolean): void {
    for (const { id } of this.where(matches)) this.remove(id)
  }

  /** One damaged file costs one row, not the start; it stays for whoever can mend it. */
  private load(file: string): void {
    try {
      const row: Row<Fields> = JSON.parse(readFileSync(file, 'utf8'))
      this.rows.set(row.id, row)
    } catch (error) {
      console.error(`Skipped ${file}: ${error}`)
    }
  }

  private fileOf(id: string): string {
    return join(this.folder, `${encodeURIComponent(id)}.json`)
  }
}
