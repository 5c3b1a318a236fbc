import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { sqlite } from 'app/platform/sqlite'
import { isDamage } from './failures'
import { LocalStore } from './LocalStore'
import { Schema } from './Schema'
import type { SqliteDatabase } from './SqliteDatabase'
import { salvage } from './salvage'
import type { StorageOperation } from './Transaction'

const logger = getLogger('app.core.database.store')

/**
 * A store that replaces its file if SQLite reports damage. The new file has everything that is
 * still readable.
 */
export class ResilientStore extends LocalStore {
  /** Undefined until the store is initialized. */
  private onReplaced?: () => void
  /** Corrects the salvaged rows before anything else is stored. */
  protected readonly repairSalvaged: StorageOperation<unknown> = () => {}

  /**
   * Opens the database. Calls `onReplaced` whenever a damaged file has been replaced, now or later.
   */
  override async initialize({ reset = false, onReplaced = () => {} } = {}) {
    await this.finishReplacement()
    try {
      await super.initialize({ reset })
    } catch (error) {
      if (!isDamage(error)) throw error
      await this.replaceFile(error)
      await super.initialize({ reset })
      onReplaced()
    }
    this.onReplaced = onReplaced
  }

  protected override async transact<T>(operation: StorageOperation<T>) {
    try {
      return await super.transact(operation)
    } catch (error) {
      // During the initialization, `initialize` replaces the file.
      if (!isDamage(error) || !this.onReplaced) throw error
      await this.db.close().catch(() => {})
      await this.replaceFile(error).finally(() => this.open())
      this.onReplaced()
      return super.transact(operation)
    }
  }

  private get newPath() {
    return `${this.path}.new`
  }

  /** Replaces the damaged file. It must be closed. */
  private async replaceFile(reason: unknown) {
    logger.error(`replacing the damaged database, error=${describeError(reason)}`)
    const { latestVersion, migrations } = this.schema
    const version = (await this.readVersion()) ?? latestVersion
    const newStore = new LocalStore(this.newPath, new Schema(version, migrations), this.connector)
    await newStore.initialize({ reset: true })
    await salvage(newStore, this.path)
    await newStore.dispatch(this.repairSalvaged)
    await newStore.close()
    await sqlite.rename(this.path, `${this.path}.damaged`)
    await sqlite.rename(this.newPath, this.path)
  }

  /** Completes a replacement if the app ended between the two renames. */
  private async finishReplacement() {
    if (await sqlite.exists(this.path)) return
    if (await sqlite.exists(this.newPath)) await sqlite.rename(this.newPath, this.path)
  }

  /** Returns the schema version of the damaged file, or null if nothing is readable. */
  private async readVersion() {
    let db: SqliteDatabase | undefined
    try {
      db = await this.connector.open(this.path)
      const result = await db.executeSql<{ version: number }>('SELECT version FROM schema')
      return result.one().version
    } catch {
      return null
    } finally {
      await db?.close().catch(() => {})
    }
  }
}
