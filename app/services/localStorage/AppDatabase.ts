import { ResilientStore } from 'app/core/database'
import { lowerRawDataMarks } from './rawDataMarks'
import { schema } from './schema'

export class AppDatabase extends ResilientStore {
  protected override readonly repairSalvaged = lowerRawDataMarks

  constructor(path: string) {
    super(path, schema)
  }
}
