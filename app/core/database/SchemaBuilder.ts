import { type Migration, Schema } from './Schema'

export class SchemaBuilder {
  private readonly migrations = new Map<string, Migration>()

  addMigration(sourceVersion: number, targetVersion: number, run: Migration['run']) {
    const key = `${sourceVersion}-${targetVersion}`
    this.migrations.set(key, { sourceVersion, targetVersion, run })
    return this
  }

  /** Returns the schema. Its latest version is the highest one that a migration leads to. */
  toSchema() {
    const migrations = [...this.migrations.values()]
    const latestVersion = Math.max(0, ...migrations.map(migration => migration.targetVersion))
    return new Schema(latestVersion, migrations)
  }
}
