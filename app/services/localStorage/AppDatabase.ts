import { LocalStore } from 'app/core/database'
import { lowerRawDataMarks } from './rawDataMarks'
import { schema } from './schema'

export class AppDatabase extends LocalStore {
  protected override readonly mendSalvaged = lowerRawDataMarks

  constructor(path: string) {
    super(path, schema)
  }
}
