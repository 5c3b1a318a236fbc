import { readFileSync } from 'node:fs'
import { SqliteDatabase } from 'app/core/database'
import type { UploadedEldEvent } from 'simulation/backend/tables'
import { databasePath } from 'simulation/testing/damage'

interface LogRow {
  date: string
  startTime: string | null
  eldEvents: string
}

interface EventRow {
  date: string
  type: string
  createdAt: string
  payload: string
}

// What SQLite can still read of a phone's database, row by row.

/** The stored logs, with the times of their events. */
export async function readDays(folder: string) {
  const rows = await readRows<LogRow>(folder, 'dailyLog')
  return rows.flatMap(({ date, startTime, eldEvents }) => {
    const events = parse<UploadedEldEvent[]>(eldEvents)
    const times = Array.isArray(events) ? events.map(event => event.event_time) : []
    // One that begins on another day has a wrong bit.
    const start = `${startTime}`
    const isDated = isDate(date) && (start.startsWith(date) || !isTime(start))
    return isDated && times.length > 0 && times.every(isTime) ? { date, times } : []
  })
}

/** The notes of the changes that were recorded one by one. */
export async function readNotes(folder: string) {
  const rows = await readRows<EventRow>(folder, 'dailyLogEvent')
  return rows.flatMap(({ date, type, createdAt, payload }) => {
    const event = parse<UploadedEldEvent>(payload)
    const isReadable = isDate(date) && type === 'ADD_ELD_EVENT' && isTime(createdAt)
    const note = isReadable && isTime(event?.event_time) && event?.annotation
    return note ? { date, note } : []
  })
}

export async function readSettingNames(folder: string) {
  const database = await SqliteDatabase.open(databasePath(folder))
  const { rows } = await database.executeSql<{ key: string }>('SELECT key FROM appState')
  await database.close()
  return rows.map(({ key }) => key)
}

async function readRows<Row>(folder: string, table: string) {
  const rows: Row[] = []
  const database = await SqliteDatabase.openCopy(readFileSync(databasePath(folder)))
  try {
    // Else nothing can be read where the description of any table is damaged.
    await database.executeSql('PRAGMA writable_schema=1')
    // Nobody can tell the last row of a damaged table, but an empty page hides fewer than that.
    for (let id = 1, last = 0; id < last + 5000; id++) {
      const reading = database.executeSql<Row>(`SELECT * FROM ${table} WHERE id = @id`, [id])
      const found = await reading.catch(() => [])
      for (const row of found) {
        rows.push(row)
        last = id
      }
    }
  } catch {
    // There is nothing that SQLite takes for a database.
  } finally {
    await database.close()
  }
  return rows
}

function parse<T>(text: string) {
  try {
    return JSON.parse(text) as T
  } catch {
    return undefined
  }
}

const isDate = (date: string) => /^\d{4}-\d\d-\d\d$/.test(date)

const isTime = (time = '') => time.includes('T') && !Number.isNaN(Date.parse(time))
