import { LocalStore } from 'app/core/database'
import { schema } from './schema'

export class AppDatabase extends LocalStore {
  constructor(path: string) {
    super(path, schema)
  }
}
