import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { files } from 'app/platform/files'
import type {
  CarrierRequestRow,
  CarrierRow,
  ChangeRequestRow,
  ChannelRow,
  ChatTokenRow,
  DispatcherRow,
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
class Table<Row extends { readonly id: string }> {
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
 * The back-end's memory, kept in a folder: two files for each table, of which `tables.json` names
 * the one that counts, and beside them what is never written twice: pictures and long records.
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
  readonly channels = new Table<ChannelRow>()
  readonly chatTokens = new Table<ChatTokenRow>()
  readonly dispatchers = new Table<DispatcherRow>()
  private readonly counters = new Table<{ id: string; last: number }>()

  private current: Readonly<Record<string, string>> = {}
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

  /** Gives whether there was anything. What is damaged, or was never written whole, is wiped. */
  async load(): Promise<boolean> {
    try {
      if (await this.loadTables()) return true
    } catch (error) {
      logger.warn(`failure restoring MockBackend: ${describeError(error)}`)
    }
    await this.clear()
    await files.createFolder(this.folder)
    return false
  }

  /** Wipes everything. */
  async clear() {
    await files.delete(this.folder)
    this.current = {}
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
    // The line break comes first: a line that was cut short when a process ended costs only itself.
    const lines = records.map(record => `\n${JSON.stringify(record)}`).join('')
    this.writes.push(() => files.append(this.pathOf(`${list}.jsonl`), lines))
  }
  async readAppended(list: string): Promise<unknown[]> {
    const path = this.pathOf(`${list}.jsonl`)
    if (!(await files.exists(path))) return []
    const lines = (await files.readText(path)).split('\n').filter(Boolean)
    return lines.flatMap(line => {
      try {
        return [JSON.parse(line)]
      } catch (error) {
        logger.warn(`skipping a damaged line of ${list}: ${describeError(error)}`)
        return []
      }
    })
  }

  private async loadTables() {
    if (!(await files.exists(this.pathOf('tables.json')))) return false
    this.current = await this.readJson('tables.json')
    for (const [name, table] of this.tables()) {
      const file = this.current[name]
      table.load(file ? await this.readJson(file) : [])
    }
    return true
  }

  private async saveChanges() {
    for (; this.writes.length > 0; this.writes.shift()) await this.writes[0]!()
    const changed = this.tables().filter(([, table]) => table.isChanged)
    if (changed.length === 0) return
    const current = { ...this.current }
    const contents = changed.map(([name, table]) => {
      table.isChanged = false
      current[name] = `${name}-${current[name] === `${name}-1.json` ? 2 : 1}.json`
      return [current[name], JSON.stringify(table.all())] as const
    })
    try {
      for (const [file, text] of contents) await files.write(this.pathOf(file), text)
      // Only this makes them count, all at once: a process may end at any moment.
      await files.write(this.pathOf('tables.json.new'), JSON.stringify(current))
      await files.move(this.pathOf('tables.json.new'), this.pathOf('tables.json'))
      this.current = current
    } catch (error) {
      for (const [, table] of changed) table.isChanged = true
      throw error
    }
  }

  private async readJson(file: string) {
    return JSON.parse(await files.readText(this.pathOf(file)))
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
