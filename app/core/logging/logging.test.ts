/*
 * Runs the logger together with real handlers, from the settings of a category to the text in the
 * files. The first tests collect records in an array, the others write to `logs.txt` through a
 * `FileHandler`. Categories live in a map that outlasts a single test, so each test ends with
 * empty settings, an empty array and a deleted folder. The file tests call `lock` to get waiting
 * lines written at once, without depending on the throttle.
 */
import { files } from 'app/platform/files'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { configureCategories, FileHandler, formatRecord, getLogger, type LogRecord } from '.'

const records: LogRecord[] = []
const memory = { handle: (record: LogRecord) => records.push(record) }
const messages = () => records.map(({ message }) => message)

beforeEach(() => files.createFolder(files.documents))
afterEach(async () => {
  // Emptied in place, because `memory` keeps pushing to this same array.
  records.length = 0
  configureCategories({})
  await files.delete(files.documents)
})

test('a category uses the settings of the nearest configured category above it', () => {
  const logger = getLogger('app.actions.dailyLog')
  // Nothing handles this message, but the category now exists, so the next step also shows that
  // existing loggers are updated.
  logger.error('before any configuration')
  configureCategories({
    root: { level: 'INFO', handlers: [memory] },
    app: { level: 'DEBUG' },
    'app.actionLog': { level: 'IGNORE' },
  })
  logger.debug('app')
  // `apple` gets INFO from `root`, so its debug message is dropped.
  getLogger('apple').debug('not app')
  getLogger('app.actionLog').error('ignored')
  getLogger('app.actionLog.more').error('ignored too')
  expect(messages()).toEqual(['app'])
  expect([logger.isEnabledFor('TRACE'), logger.isEnabledFor('DEBUG')]).toEqual([false, true])
})

test('a handler gets filtered records of its level without secrets, even if another handler fails', () => {
  const broken = {
    handle: () => {
      throw new Error('broken')
    },
  }
  // The broken handler comes first, so its exception would keep the record from the second one if
  // `log` didn't catch it.
  const handlers = [broken, { ...memory, level: 'WARN' as const }]
  configureCategories({ root: { level: 'TRACE', handlers } })
  const logger = getLogger('http')
    .withFilter(record => ({ ...record, message: `[7] ${record.message}` }))
    .withFilter(record => ({ ...record, message: `${record.message} password=b` }))
  logger.info('too low')
  logger.warn('token=a')
  // The filters build `[7] token=a password=b` in the order they were added, and both values are
  // masked afterwards.
  expect(messages()).toEqual(['[7] token=*** password=***'])
})

const openFile = (maxSize = 1e6) => {
  const path = `${files.documents}/logs.txt`
  const file = new FileHandler({ path, format: formatRecord, maxSize, backupCount: 2, throttle: 1 })
  configureCategories({ root: { level: 'DEBUG', handlers: [file] } })
  return file
}

test('a line has time, level, category and message, and a new start appends to the same file', async () => {
  const logger = getLogger('app.store')
  // Each round creates a new handler that doesn't know the file's size yet, as after a restart.
  for (const message of ['one\ntwo', 'Zoë']) {
    const file = openFile()
    logger.info(message)
    await file.lock()
  }
  const time = String.raw`\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z`
  expect(await files.readText(`${files.documents}/logs.txt`)).toMatch(
    new RegExp(`^${time} INFO app\\.store one\ntwo\n${time} INFO app\\.store Zoë\n$`),
  )
})

test('a full file becomes a backup, and the oldest backup is deleted', async () => {
  const file = openFile(100)
  // A line has 113 bytes: 32 before the message, 80 for the message and a line break. That exceeds
  // the limit of 100, so each write after the first rotates the files.
  for (const message of ['1', '2', '3', '4']) {
    getLogger('a').info(message.repeat(80))
    await file.lock()
    // Otherwise the next `lock` would only raise the count to two and write nothing.
    file.unlock()
  }
  const texts = await Promise.all(file.allPaths.map(path => files.readText(path)))
  // The last character is the line break, so the one before it identifies the message. The line
  // with 1 was overwritten in the third rotation.
  expect(texts.map(text => text.at(-2))).toEqual(['4', '3', '2'])
})

test('nothing is written while a reader has locked the files, and no line is lost', async () => {
  const file = openFile()
  const logger = getLogger('a')
  logger.info('before')
  await Promise.all([file.lock(), file.lock()])
  logger.info('during')
  // One of the two locks remains, so the waiting line must stay out of the file, even after 20 ms
  // with a throttle of 1 ms.
  file.unlock()
  await new Promise(resolve => setTimeout(resolve, 20))
  expect(await files.readText(file.path)).toMatch(/before\n$/)
  file.unlock()
  await expect.poll(() => files.readText(file.path)).toMatch(/before\n.*during\n$/)
})

test("lines wait for a folder that the app's start hasn't created yet", async () => {
  await files.delete(files.documents)
  const file = openFile()
  getLogger('a').info('first')
  // The failed write puts the line back in front of newer ones, which keeps the order once the
  // folder exists.
  await file.lock()
  file.unlock()
  await files.createFolder(files.documents)
  getLogger('a').info('second')
  await file.lock()
  expect(await files.readText(file.path)).toMatch(/first\n.*second\n$/)
})
