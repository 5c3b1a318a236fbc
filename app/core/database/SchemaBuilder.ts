import { type Migration, Schema } from './Schema'

export class SchemaBuilder {
  private readonly migrations = new Map<string, Migration>()
  private latestVersion?: number

  addMigration(sourceVersion: number, targetVersion: number, run: Migration['run']) {
    const key = `${sourceVersion}-${targetVersion}`
    this.migrations.set(key, { sourceVersion, targetVersion, run })
    return this
  }

  setLatestVersion(version: number) {
    this.latestVersion = version
    return this
  }

  getLatestVersion() {
    const targets = [...this.migrations.values()].map(migration => migration.targetVersion)
    return this.latestVersion ?? Math.max(0, ...targets)
  }

  toSchema() {
    return new Schema(this.getLatestVersion(), [...this.migrations.values()])
  }
}
