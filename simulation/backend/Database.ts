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

/** Rows by ID, in the order in which they were added. */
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

  /** Adds the row, or replaces the one with the same ID. */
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
 * The backend's data, stored in a folder. Each table has two files, and `tables.json` names the
 * current one. Pictures and long records, which are never rewritten, have files of their own.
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

  /** IDs are unique across all tables. */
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

  /** Returns false if there was no data. Deletes data that is damaged or incomplete. */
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

  /** Deletes everything. */
  async clear() {
    await files.delete(this.folder)
    this.current = {}
    for (const [, table] of this.tables()) table.load([])
  }

  /** Resolves when everything that was changed before the call is written. */
  save(): Promise<void> {
    const saved = this.saving.then(() => this.saveChanges())
    this.saving = saved.catch(() => {})
    return saved
  }

  /** Adds a file. The next `save` writes it, like the records that `append` adds to a list. */
  writeFile(id: string, content: Uint8Array<ArrayBuffer>) {
    this.writes.push(() => files.write(this.pathOf(`file-${id}`), content))
  }
  readFile(id: string) {
    return files.readBytes(this.pathOf(`file-${id}`))
  }

  append(list: string, records: readonly unknown[]) {
    // Start with the line break. If a process ends while it writes a line, only that line is lost.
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
    for (; this.writes.length > 0; this.writes.shift()) await this.writes[0]()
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
      // Only this makes the new files count, all at once, because a process may end at any moment.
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
