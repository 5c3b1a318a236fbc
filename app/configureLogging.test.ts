/*
 * Tests where log records end up in release and debug builds, and how crash reporting starts.
 * `start` configures logging for one kind of build, the test logs something, and the spies and
 * `readLog` show what arrived. Logging and the console are shared by the process, so logging is
 * closed and its folder deleted after each test.
 */
import { getLogger } from 'app/core/logging'
import { SystemInfo } from 'app/core/SystemInfo'
import { systemConsole } from 'app/platform/console'
import { crashReporter } from 'app/platform/crashReporter'
import { files } from 'app/platform/files'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { configureLogging, type Logging } from './configureLogging'
import { setupCrashReporting } from './sagas/setupCrashReporting'

/**
 * `vi.mock` is moved above the imports, so the object it returns has to be hoisted as well. The
 * tests change its fields to choose the build.
 */
const config = vi.hoisted(() => ({ DEBUG: false, SENTRY_DSN: '', SENTRY_ENV: 'test' }))
vi.mock('app/core/Config', () => ({ Config: config }))

/**
 * The calls to the crash reporter go through, while the two console writers are silenced. Clearing
 * the mocks before each test forgets the calls, but keeps the writers silent.
 */
const spies = {
  event: vi.spyOn(crashReporter, 'captureEvent'),
  breadcrumb: vi.spyOn(crashReporter, 'addBreadcrumb'),
  stderr: vi.spyOn(systemConsole, 'writeError').mockReturnValue(),
  console: vi.spyOn(systemConsole, 'write').mockReturnValue(),
}
/**
 * Kept from before the capture, to check that closing puts the original back.
 */
const { warn } = console
let logging: Logging

const start = async (debug: boolean) => {
  // `configureLogging` reads the flag when it is called, so it must be set first.
  config.DEBUG = debug
  await files.createFolder(files.documents)
  logging = configureLogging()
}
const readLog = async () => {
  // The file handler delays its writes, so the file is only complete after closing. The pattern
  // then removes the time at the start of each line, but leaves the indented lines of a stack
  // trace alone.
  await logging.close()
  return (await files.readText(logging.handlers.file.path)).replace(/^\S+ /gm, '')
}

beforeEach(() => vi.clearAllMocks())
afterEach(async () => {
  // Tests that read the log have closed it already, so `close` has to bear a second call.
  await logging.close()
  await files.delete(files.documents)
})

test('a release build reports errors as events, and other log records as breadcrumbs', async () => {
  await start(false)
  const logger = getLogger('app.sync')
  logger.trace('t')
  logger.debug('d token=abc')
  logger.error('e')

  const [[breadcrumb]] = spies.breadcrumb.mock.calls as [[object]]
  expect(breadcrumb).toEqual({
    timestamp: expect.closeTo(Date.now() / 1000, -1),
    message: 'd token=***',
    category: 'app.sync',
    level: 'debug',
  })
  // The trace is below the root's level, and the error goes out as an event instead.
  expect(spies.breadcrumb).toHaveBeenCalledOnce()
  expect(spies.event.mock.calls).toEqual([
    [expect.objectContaining({ message: 'e', logger: 'app.sync', level: 'error' })],
  ])
  expect(spies.stderr.mock.calls).toEqual([[expect.stringMatching(/Z ERROR app\.sync e$/)]])
  expect(await readLog()).toBe('DEBUG app.sync d token=***\nERROR app.sync e\n')
})

test('a debug build logs to the console, with details about requests to the backend', async () => {
  await start(true)
  getLogger('app.services.backend.http').trace('request')
  getLogger('app.actionLog').error('action')
  getLogger('app').trace('too much')
  // The action log is ignored even for errors, and TRACE is enabled for the backend's requests but
  // not for `app`.
  expect(spies.console.mock.calls).toEqual([['TRACE', expect.stringMatching(/http request$/)]])
  expect(spies.breadcrumb).not.toHaveBeenCalled()
})

test('the console writes to the log until logging is closed', async () => {
  await start(false)
  // Placeholders are filled in first, and the remaining arguments follow as JSON, in which
  // undefined within an array becomes null.
  console.log('%s of %d%%', 'half', 50, { password: 'p' }, [undefined])
  // The start of the text marks a harmless notice, so it is logged as DEBUG although it came
  // through `console.error`.
  console.error('componentWillMount has been renamed, and more')
  console.error(new TypeError('broken'))
  console.assert(1 + 1 === 2, 'fine')
  console.assert(false, 'odd')
  // The global object contains itself, which JSON can't express, so its plain text form is
  // expected.
  console.warn(globalThis)
  const log = await readLog()
  expect(log).toContain('INFO console half of 50% {"password":"***"} [null]\n')
  expect(log).toContain('DEBUG console componentWillMount has been renamed')
  expect(log).toContain('ERROR console TypeError: broken\n    at ')
  expect(log).toContain('ERROR console Assertion failed: odd\n')
  expect(log).not.toContain('fine')
  expect(log).toContain('WARN console [object ')
  expect(console.warn).toBe(warn)
})

test('crash reporting only starts with an address, and its failure does not stop the app', async () => {
  await start(false)
  await SystemInfo.initialize()
  const initialize = vi.spyOn(crashReporter, 'initialize')
  const dispatch = vi.fn()
  config.SENTRY_DSN = ''
  await setupCrashReporting(dispatch)
  expect(initialize).not.toHaveBeenCalled()

  config.SENTRY_DSN = 'https://key@reports.example/1'
  // The call below must still resolve. The failure only leaves a warning, right after the line
  // from the call without an address.
  initialize.mockRejectedValueOnce(new Error('offline'))
  await setupCrashReporting(dispatch)
  expect(await readLog()).toMatch(/INFO \S+ crash reporting is disabled\nWARN .*offline\n$/)
})
