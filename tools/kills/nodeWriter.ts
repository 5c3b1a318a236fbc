import 'app/polyfills'
import { writeSync } from 'node:fs'
import { AppDatabase } from 'app/services/localStorage/AppDatabase'
import { writeForever } from './writeForever'

const db = new AppDatabase('kills.db')
await db.initialize()
// Bypass the stream, which a killed process wouldn't flush.
await writeForever(db, event => writeSync(1, `${JSON.stringify(event)}\n`))
