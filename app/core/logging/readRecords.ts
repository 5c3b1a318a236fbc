import { files } from 'app/platform/files'
import type { FileHandler } from './FileHandler'

interface WrittenRecord {
  /** Milliseconds since the epoch. Undefined for text before the first record of a file. */
  time?: number
  /** All lines of the record. */
  text: string
}

export interface CollectOptions {
  /** Milliseconds since the epoch. */
  minTime?: number
  /** Take this many records even if they are older than `minTime`. */
  minRecords?: number
  maxRecords?: number
  /** In characters. The record that reaches this length is the last one. */
  maxLength?: number
}

interface CollectedRecords {
  /** Oldest first. */
  texts: string[]
  length: number
  /** Time of the oldest record. Infinity if there is none. */
  earliestTime: number
}

const recordStart = /^(\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}\.\d{3}Z) ([A-Z]+) /gm

/** Splits the text of a log file into its records. */
export function* splitLogRecords(text: string): Generator<WrittenRecord> {
  let start = 0
  let time: number | undefined
  const cut = (end?: number) => ({ time, text: text.slice(start, end).replaceAll('\0', '') })
  for (const match of text.matchAll(recordStart)) {
    if (match.index > start) yield cut(match.index)
    start = match.index
    time = Date.parse(match[1])
  }
  if (start < text.length) yield cut()
}

/** Returns the latest records from all files that a handler writes. */
export async function collectLogRecords(
  handler: FileHandler,
  { minTime = 0, minRecords = 0, maxRecords = Infinity, maxLength = Infinity }: CollectOptions,
): Promise<CollectedRecords> {
  const found: CollectedRecords = { texts: [], length: 0, earliestTime: Infinity }
  await handler.lock()
  try {
    for (const path of handler.allPaths) {
      const { texts, length, earliestTime, reachesTo } = await collectLogFileRecords(path, {
        minTime,
        minRecords: minRecords - found.texts.length,
        maxRecords: maxRecords - found.texts.length,
        maxLength: maxLength - found.length,
      })
      found.texts.unshift(...texts)
      found.length += length
      found.earliestTime = Math.min(found.earliestTime, earliestTime)

      const isFull = found.texts.length >= maxRecords || found.length >= maxLength
      const hasEnough = found.texts.length >= minRecords && (isFull || reachesTo < minTime)
      if (texts.length > 0 && hasEnough) break
    }
  } finally {
    handler.unlock()
  }
  return found
}

async function collectLogFileRecords(
  path: string,
  { minTime, minRecords, maxRecords, maxLength }: Required<CollectOptions>,
) {
  const found = { texts: [] as string[], length: 0, earliestTime: Infinity, reachesTo: Infinity }
  if (!(await files.exists(path))) return found
  const records = [...splitLogRecords(await files.readText(path))]
  for (const { time = Infinity, text } of records.reverse()) {
    found.reachesTo = Math.min(found.reachesTo, time)
    if (time < minTime && found.texts.length >= minRecords) break
    found.texts.push(text)
    found.length += text.length
    found.earliestTime = Math.min(found.earliestTime, time)
    const isFull = found.texts.length >= maxRecords || found.length >= maxLength
    if (isFull && found.texts.length >= minRecords) break
  }
  found.texts.reverse()
  return found
}
