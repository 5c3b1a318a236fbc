import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { files } from 'app/platform/files'
import type {
  CarrierRequestRow,
  CarrierRow,
  ChangeRequestRow,
  DocumentRow,
  DocumentSchemeRow,
  DriverRow,
  DVIRRow,
  FileRow,
  InstallRow,
  LogBookRow,
  LoggerRow,
  LoginRow,
  PasswordResetRow,
  ReportRow,
  TripRow,
  VehicleRow,
} from './tables'

const logger = getLogger('app.services.backend.mock')

/** Rows by their ids, in the order in which they came. */
export class Table<Row extends { readonly id: string }> {
  private rows = new Map<string, Row>()
  isChanged = false

  get(id: string | null | undefined) {
    return this.rows.get(id ?? '')
  }
  find(test: (row: Row) => boolean) {
    return this.all().find(test)
  }
  filter(test: (row: Row) => boolean) {
    return this.all().filter(test)
  }
  all() {
    return [...this.rows.values()]
  }

  /** Adds the row or puts it in the place of the one with its id. */
  save(row: Row) {
    this.rows.set(row.id, row)
    this.isChanged = true
    return row
  }
  delete(id: string) {
    this.isChanged = this.rows.delete(id) || this.isChanged
  }

  load(rows: readonly Row[]) {
    this.rows = new Map(rows.map(row => [row.id, row]))
    this.isChanged = false
  }
}

/**
 * The back-end's memory, kept in a folder: a file for each table, which is written only when the
 * table has changed, and beside them what is never written twice: pictures and long records.
 */
export class Database {
  readonly installs = new Table<InstallRow>()
  readonly drivers = new Table<DriverRow>()
  readonly logins = new Table<LoginRow>()
  readonly passwordResets = new Table<PasswordResetRow>()
  readonly carriers = new Table<CarrierRow>()
  readonly carrierRequests = new Table<CarrierRequestRow>()
  readonly loggers = new Table<LoggerRow>()
  readonly vehicles = new Table<VehicleRow>()
  readonly logBooks = new Table<LogBookRow>()
  readonly changeRequests = new Table<ChangeRequestRow>()
  readonly dvirs = new Table<DVIRRow>()
  readonly trips = new Table<TripRow>()
  readonly documentSchemes = new Table<DocumentSchemeRow>()
  readonly documents = new Table<DocumentRow>()
  readonly reports = new Table<ReportRow>()
  readonly files = new Table<FileRow>()
  private readonly counters = new Table<{ id: string; last: number }>()

  private writes: (() => Promise<void>)[] = []
  private saving: Promise<unknown> = Promise.resolve()

  constructor(private readonly folder: string) {}

  /** Ids are unique over all tables. */
  createId() {
    const last = (this.counters.get('id')?.last ?? 1000) + 1
    this.counters.save({ id: 'id', last })
    return String(last)
  }

  getLogBook(driverId: string): LogBookRow {
    return (
      this.logBooks.get(driverId) ?? { id: driverId, logs: [], sequence_no: 0, hos_snapshot: null }
    )
  }

  /** Gives whether there was anything. */
  async load(): Promise<boolean> {
    await files.createFolder(this.folder)
    try {
      for (const [name, table] of this.tables()) {
        const path = this.pathOf(`${name}.json`)
        table.load((await files.exists(path)) ? JSON.parse(await files.readText(path)) : [])
      }
    } catch (error) {
      logger.warn(`failure restoring MockBackend: ${describeError(error)}`)
      await this.clear()
      await files.createFolder(this.folder)
    }
    return this.carriers.all().length > 0
  }

  /** Wipes everything. */
  async clear() {
    await files.delete(this.folder)
    for (const [, table] of this.tables()) table.load([])
  }

  /** Each call ends once everything changed before it is written. */
  save(): Promise<void> {
    const saved = this.saving.then(() => this.saveChanges())
    this.saving = saved.catch(() => {})
    return saved
  }

  /** Written with the next `save`, as is what `append` adds to a list that only grows. */
  writeFile(id: string, content: Uint8Array<ArrayBuffer>) {
    this.writes.push(() => files.write(this.pathOf(`file-${id}`), content))
  }
  readFile(id: string) {
    return files.readBytes(this.pathOf(`file-${id}`))
  }

  append(list: string, records: readonly unknown[]) {
    const lines = records.map(record => `${JSON.stringify(record)}\n`).join('')
    this.writes.push(() => files.append(this.pathOf(`${list}.jsonl`), lines))
  }
  async readAppended(list: string): Promise<unknown[]> {
    const path = this.pathOf(`${list}.jsonl`)
    if (!(await files.exists(path))) return []
    const lines = (await files.readText(path)).split('\n').filter(Boolean)
    return lines.map(line => JSON.parse(line))
  }

  private async saveChanges() {
    for (; this.writes.length > 0; this.writes.shift()) await this.writes[0]!()
    for (const [name, table] of this.tables()) {
      if (!table.isChanged) continue
      table.isChanged = false
      const path = this.pathOf(`${name}.json`)
      try {
        // A process that ends while writing must not leave half a table behind.
        await files.write(`${path}.new`, JSON.stringify(table.all()))
        await files.move(`${path}.new`, path)
      } catch (error) {
        table.isChanged = true
        throw error
      }
    }
  }

  private tables() {
    return Object.entries(this).filter(
      (entry): entry is [string, Table<{ id: string }>] => entry[1] instanceof Table,
    )
  }

  private pathOf(name: string) {
    return `${this.folder}/${name}`
  }
}
