/*
 * Sets up where the app's log records go, and hands back the means to end it. Both kinds of build
 * write a file. A debug build also writes to the system console, while a release build writes
 * warnings and errors to stderr and passes records on to the crash reporter. Console calls are
 * captured as log records too, so the handlers write through `systemConsole` instead.
 */
import { Config } from 'app/core/Config'
import {
  captureConsole,
  configureCategories,
  EventHandler,
  FileHandler,
  formatRecord,
  LineHandler,
  type LogHandler,
  type LogRecord,
} from 'app/core/logging'
import { systemConsole } from 'app/platform/console'
import { crashReporter } from 'app/platform/crashReporter'
import { files } from 'app/platform/files'

export interface Logging {
  handlers: Readonly<Record<string, LogHandler>> & { readonly file: FileHandler }
  /** Writes the waiting records and releases the console. Nothing is logged after that. */
  close(): Promise<void>
}

/** The start of notices from the UI libraries that don't point to an error. */
const harmlessNotices = [
  '`new NativeEventEmitter()` was called with a non-null argument without',
  'Animated: `useNativeDriver` is not supported',
  'componentWillMount has been renamed',
  'componentWillReceiveProps has been renamed',
  'componentWillUpdate has been renamed',
  'Clipboard has been extracted',
  'PushNotificationIOS has been extracted',
  'SafeAreaView has been deprecated',
  'props.pointerEvents is deprecated',
  '"shadow*" style props are deprecated',
]

export function configureLogging(): Logging {
  const file = new FileHandler({
    path: `${files.documents}/logs.txt`,
    format: formatRecord,
    maxSize: 2_097_152,
    backupCount: 3,
    throttle: 100,
  })
  const handlers: Logging['handlers'] = Config.DEBUG
    ? { debug: new LineHandler(systemConsole.write), file }
    : {
        stderr: new LineHandler((_, line) => systemConsole.writeError(line), 'WARN'),
        crashReporter: new EventHandler('DEBUG').on('log', report),
        file,
      }
  const root = { level: 'DEBUG', handlers: Object.values(handlers) } as const
  // A named category overrides the root for its loggers: here the action log is silenced, and
  // requests to the backend are logged in more detail.
  configureCategories(
    Config.DEBUG
      ? {
          root,
          'app.actionLog': { level: 'IGNORE' },
          'app.services.backend.http': { level: 'TRACE' },
        }
      : { root },
  )

  systemConsole.muteNotices(harmlessNotices)
  // Capturing starts after the handlers are in place, so that the first captured message already
  // has somewhere to go.
  const releaseConsole = captureConsole(harmlessNotices)
  return {
    handlers,
    close: async () => {
      // The order matters: first the console stops producing records, then the loggers lose their
      // handlers, and only then is the file locked, when nothing can add to it.
      releaseConsole()
      configureCategories({})
      await file.lock()
    },
  }
}

const reportLevels = {
  TRACE: 'debug',
  DEBUG: 'debug',
  INFO: 'info',
  WARN: 'warning',
  ERROR: 'error',
} as const

/**
 * An error becomes an event of its own, under its logger's name. Other records become breadcrumbs,
 * which give context to a later event. Times change from milliseconds to seconds, so 1500 becomes
 * 1.5.
 */
function report({ timestamp, level, loggerName, message }: LogRecord) {
  const report = {
    timestamp: timestamp / 1000,
    message,
    level: reportLevels[level],
  }
  if (level === 'ERROR') crashReporter.captureEvent({ ...report, logger: loggerName })
  else crashReporter.addBreadcrumb({ ...report, category: loggerName })
}
