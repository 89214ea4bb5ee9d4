import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { Failure } from './failure'
import { t } from './language'
import { newId } from './new-id'
import { patiently } from './patiently'
import { writeWhole } from './write-file'

export type Row<Fields> = Readonly<Fields> & { readonly id: string }

/** A table, as those see it whose rows belong to its rows. */
export interface Owner {
  onRemoved(listener: (row: { id: string }) => void): void
  /** Leads from an id of this table to that of its owner in `root`, if `root` is among the table's owners. */
  pathTo(root: Owner): ((id: string) => string | undefined) | undefined
}

/** What a table shares with its views. */
interface Store<Fields> {
  folder: string
  rows: Map<string, Row<Fields>>
  removalListeners: ((row: Row<Fields>) => void)[]
  /** The id of the row of `root` that a row belongs to; none where `root` is not among the table's owners. */
  ownerIn?: (root: Owner) => ((row: Row<Fields>) => string | undefined) | undefined
}

function notFound(): Failure {
  return new Failure(t('内容不存在或已被删除', 'This no longer exists'))
}

/**
 * Rows of one kind, oldest first. Each row is a file of its own: a change costs what has changed, and is on the
 * disk when the call returns.
 */
export class Table<Fields extends object> implements Owner {
  private constructor(
    private readonly store: Store<Fields>,
    private readonly shows: (row: Row<Fields>) => boolean = () => true,
  ) {}

  static open<Fields extends object>(folder: string): Table<Fields> {
    const table = new Table<Fields>({ folder, rows: new Map(), removalListeners: [] })
    const files = existsSync(folder) ? readdirSync(folder).filter((file) => file.endsWith('.json')) : []
    for (const file of files.sort()) table.load(join(folder, file))
    return table
  }

  /** Rows go together with the row of `owner` whose id they hold under `key`. */
  ownedBy(owner: Owner, key: keyof Row<Fields>): this {
    owner.onRemoved(({ id }) => this.removeWhere((row) => row[key] === id))
    this.store.ownerIn = (root) => {
      if (root === owner) return (row) => String(row[key])
      const further = owner.pathTo(root)
      return further && ((row) => further(String(row[key])))
    }
    return this
  }

  pathTo(root: Owner): ((id: string) => string | undefined) | undefined {
    const ownerOf = this.store.ownerIn?.(root)
    if (!ownerOf) return undefined
    return (id) => {
      const row = this.store.rows.get(id)
      return row && ownerOf(row)
    }
  }

  /**
   * A view of the rows that belong, over however many owners, to one row of `root`. All others are "not found", also
   * to a write. A table that `root` does not own stays whole.
   */
  within(root: Owner, rootId: () => string): Table<Fields> {
    const ownerOf = this.store.ownerIn?.(root)
    return ownerOf ? new Table(this.store, (row) => ownerOf(row) === rootId()) : this
  }

  onRemoved(listener: (row: Row<Fields>) => void): void {
    this.store.removalListeners.push(listener)
  }

  all(): Row<Fields>[] {
    return [...this.store.rows.values()].filter(this.shows)
  }

  where(matches: (row: Row<Fields>) => boolean): Row<Fields>[] {
    return this.all().filter(matches)
  }

  find(matches: (row: Row<Fields>) => boolean): Row<Fields> | undefined {
    return this.all().find(matches)
  }

  has(id: string): boolean {
    const row = this.store.rows.get(id)
    return row !== undefined && this.shows(row)
  }

  get(id: string): Row<Fields> {
    const row = this.store.rows.get(id)
    if (!row || !this.shows(row)) throw notFound()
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
    const replaced = this.store.rows.get(row.id)
    if (!this.shows(row) || (replaced && !this.shows(replaced))) throw notFound()
    writeWhole(this.fileOf(row.id), JSON.stringify(row))
    this.store.rows.set(row.id, row)
    return row
  }

  remove(id: string): void {
    if (!this.store.rows.has(id)) return
    const row = this.get(id)
    patiently(() => rmSync(this.fileOf(id), { force: true }))
    this.store.rows.delete(id)
    for (const listener of this.store.removalListeners) listener(row)
  }

  removeWhere(matches: (row: Row<Fields>) => boolean): void {
    for (const { id } of this.where(matches)) this.remove(id)
  }

  /** One damaged file costs one row, not the start; it stays for whoever can mend it. */
  private load(file: string): void {
    try {
      const row: Row<Fields> = JSON.parse(readFileSync(file, 'utf8'))
      this.store.rows.set(row.id, row)
    } catch (error) {
      console.error(`Skipped ${file}: ${error}`)
    }
  }

  private fileOf(id: string): string {
    return join(this.store.folder, `${encodeURIComponent(id)}.json`)
  }
}
