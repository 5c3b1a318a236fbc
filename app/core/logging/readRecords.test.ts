/*
 * Checks how log text is split into records and how the latest ones are collected across a file
 * and its backups. Nine records, one per hour, are spread over three files with the newest in the
 * main file, so a record's number also tells its age and its file.
 */
import { files } from 'app/platform/files'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { FileHandler, formatRecord } from '.'
import { type CollectOptions, collectLogRecords, splitLogRecords } from './readRecords'

beforeEach(() => files.createFolder(files.documents))
afterEach(() => files.delete(files.documents))

const hour = (time: number) => Date.UTC(2030, 0, 1, time)
const line = (time: number) => `${new Date(hour(time)).toISOString()} INFO a ${time}\n`

test('a message with several lines is a single record', () => {
  // `2030-01-01 c` has a date but no time or level, so it continues the record above. Null
  // characters are removed.
  const text = `rest\n${line(1)}  at b\n2030-01-01 c\0\n${line(2)}`
  expect([...splitLogRecords(text)]).toEqual([
    { time: undefined, text: 'rest\n' },
    { time: hour(1), text: `${line(1)}  at b\n2030-01-01 c\n` },
    { time: hour(2), text: line(2) },
  ])
})

/**
 * Hours with a single digit give all lines the same length, 34 characters.
 */
const size = line(1).length

// `minRecords` outweighs the other limits. With `maxLength` at 4 * 34 - 1 = 135, three records
// reach only 102, so a fourth is still taken.
test.each<[CollectOptions, number[]]>([
  [{}, [1, 2, 3, 4, 5, 6, 7, 8, 9]],
  [{ minTime: hour(8) }, [8, 9]],
  [{ minTime: hour(7) }, [7, 8, 9]],
  [{ minTime: hour(20), minRecords: 5 }, [5, 6, 7, 8, 9]],
  [{ minTime: hour(20), minRecords: 50 }, [1, 2, 3, 4, 5, 6, 7, 8, 9]],
  [{ maxRecords: 4 }, [6, 7, 8, 9]],
  [{ maxLength: 4 * size - 1 }, [6, 7, 8, 9]],
  [{ maxLength: 1, minRecords: 2 }, [8, 9]],
])('with %o, the latest records from all files are returned', async (options, expected) => {
  const path = `${files.documents}/logs.txt`
  const handler = new FileHandler({
    path,
    format: formatRecord,
    maxSize: 1e6,
    backupCount: 3,
    throttle: 1,
  })
  // The third backup doesn't exist yet.
  await files.write(`${path}.2`, [1, 2, 3].map(line).join(''))
  await files.write(`${path}.1`, [4, 5, 6].map(line).join(''))
  await files.write(path, [7, 8, 9].map(line).join(''))

  const { texts, length, earliestTime } = await collectLogRecords(handler, options)
  expect(texts).toEqual(expected.map(line))
  expect(length).toBe(expected.length * size)
  expect(earliestTime).toBe(hour(expected[0]))
})
