import { getLogger } from 'app/core/logging'
import type { LocalStore } from './LocalStore'

export interface Migration {
  sourceVersion: number
  targetVersion: number
  /** Does its work in one transaction, which also stores the target version. */
  run: (store: LocalStore) => Promise<unknown>
}

const logger = getLogger('app.core.database.schema')

export class Schema {
  constructor(
    readonly latestVersion: number,
    readonly migrations: readonly Migration[],
  ) {}

  /**
   * Returns the migrations from one version to another. Each one goes as far as possible without
   * passing the target.
   */
  getMigrations(source: number, target: number) {
    const path: Migration[] = []
    let current = source
    while (current !== target) {
      logger.trace(`searching for migration from version ${current} to ${target}`)
      const next = this.findLongestStep(current, target)
      if (!next) {
        throw new Error(
          `unable to find a usable migration from schema version=${current} to target version=${target}`,
        )
      }
      logger.trace(`found migration from version ${current} to ${target}`)
      path.push(next)
      current = next.targetVersion
    }
    return path
  }

  findMigration(source: number, target: number) {
    return this.migrations.find(
      migration => migration.sourceVersion === source && migration.targetVersion === target,
    )
  }

  private findLongestStep(source: number, target: number) {
    for (let candidate = target; candidate > source; candidate--) {
      const migration = this.findMigration(source, candidate)
      if (migration) return migration
    }
  }
}
