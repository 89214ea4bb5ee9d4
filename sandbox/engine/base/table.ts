import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { Failure } from './failure'
import { t } from './language'
import { newId } from './new-id'
import { retryWhileFileLocked } from './retry-while-file-locked'
import { writeFileAtomically } from './write-file'

export type Row<Fields> = Readonly<Fields> & { readonly id: string }

/**
 * A table whose rows own rows of other tables. For example, a robot owns its flows. If the robot is deleted,
 * its flows are deleted too.
 */
export interface OwnerTable {
  onRemoved(listener: (row: { id: string }) => void): void
  /**
   * Returns a function that finds the owner of a row. The function takes the id of a row of this table, and
   * returns the id of the owner in the table `root`. If `root` doesn't own the rows of this table, returns
   * undefined instead of a function.
   */
  createOwnerLookup(root: OwnerTable): ((id: string) => string | undefined) | undefined
}

/**
 * The data of a table. `viewOwnedBy` creates more `Table` objects, which show only some of the rows but share
 * this data.
 */
interface TableData<Fields> {
  folder: string
  rows: Map<string, Row<Fields>>
  removalListeners: ((row: Row<Fields>) => void)[]
  /**
   * Returns a function that finds the owner of a row. The function takes the row, and returns the id of the
   * owner in the table `root`, which may own the row directly or through other tables. If `root` doesn't own
   * the rows of this table, returns undefined instead of a function.
   */
  createOwnerLookup?: (root: OwnerTable) => ((row: Row<Fields>) => string | undefined) | undefined
}

function notFound(): Failure {
  return new Failure(t('内容不存在或已被删除', 'This no longer exists'))
}

/**
 * All stored rows of one kind, such as all robots, sorted from the oldest to the newest. Each row has its own
 * file, so a change writes only one small file. When a method returns, the change is already on the disk.
 */
export class Table<Fields extends object> implements OwnerTable {
  private constructor(
    private readonly store: TableData<Fields>,
    private readonly isVisible: (row: Row<Fields>) => boolean = () => true,
  ) {}

  static open<Fields extends object>(folder: string): Table<Fields> {
    const table = new Table<Fields>({ folder, rows: new Map(), removalListeners: [] })
    const files = existsSync(folder) ? readdirSync(folder).filter((file) => file.endsWith('.json')) : []
    for (const file of files.sort()) table.load(join(folder, file))
    return table
  }

  /**
   * Declares that each row of this table is owned by a row of the table `owner`, whose id is in the field
   * `key`. If the owner is removed, the rows that it owns are removed too.
   */
  ownedBy(owner: OwnerTable, key: keyof Row<Fields>): this {
    owner.onRemoved(({ id }) => this.removeWhere((row) => row[key] === id))
    this.store.createOwnerLookup = (root) => {
      if (root === owner) return (row) => String(row[key])
      const findOwnersOwner = owner.createOwnerLookup(root)
      return findOwnersOwner && ((row) => findOwnersOwner(String(row[key])))
    }
    return this
  }

  createOwnerLookup(root: OwnerTable): ((id: string) => string | undefined) | undefined {
    const findOwnerId = this.store.createOwnerLookup?.(root)
    if (!findOwnerId) return undefined
    return (id) => {
      const row = this.store.rows.get(id)
      return row && findOwnerId(row)
    }
  }

  /**
   * Returns a view of this table that contains only the rows of one owner, for example of one workspace.
   * `rootId` returns the id of this owner in the table `root`. Users of the view can't read or change any
   * other rows. If `root` doesn't own the rows of this table, returns the whole table.
   */
  viewOwnedBy(root: OwnerTable, rootId: () => string): Table<Fields> {
    const findOwnerId = this.store.createOwnerLookup?.(root)
    return findOwnerId ? new Table(this.store, (row) => findOwnerId(row) === rootId()) : this
  }

  onRemoved(listener: (row: Row<Fields>) => void): void {
    this.store.removalListeners.push(listener)
  }

  all(): Row<Fields>[] {
    return [...this.store.rows.values()].filter(this.isVisible)
  }

  where(matches: (row: Row<Fields>) => boolean): Row<Fields>[] {
    return this.all().filter(matches)
  }

  find(matches: (row: Row<Fields>) => boolean): Row<Fields> | undefined {
    return this.all().find(matches)
  }

  has(id: string): boolean {
    const row = this.store.rows.get(id)
    return row !== undefined && this.isVisible(row)
  }

  get(id: string): Row<Fields> {
    const row = this.store.rows.get(id)
    if (!row || !this.isVisible(row)) throw notFound()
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

  /** Adds the row, or replaces the existing row with the same id. */
  put(row: Row<Fields>): Row<Fields> {
    const replaced = this.store.rows.get(row.id)
    if (!this.isVisible(row) || (replaced && !this.isVisible(replaced))) throw notFound()
    writeFileAtomically(this.fileOf(row.id), JSON.stringify(row))
    this.store.rows.set(row.id, row)
    return row
  }

  remove(id: string): void {
    if (!this.store.rows.has(id)) return
    const row = this.get(id)
    retryWhileFileLocked(() => rmSync(this.fileOf(id), { force: true }))
    this.store.rows.delete(id)
    for (const listener of this.store.removalListeners) listener(row)
  }

  removeWhere(matches: (row: Row<Fields>) => boolean): void {
    for (const { id } of this.where(matches)) this.remove(id)
  }

  /**
   * Reads one row from its file. A damaged file is skipped, so that the engine can still start. The damaged
   * file isn't deleted, so that somebody can repair it.
   */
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
