/*
 * Decides which messages are logged and passes them to the handlers of their category. `getLogger`
 * resolves a name against the current settings once and keeps the result in a map, so loggers of
 * the same name share one category object. `configureCategories` updates these objects in place,
 * which is why loggers created earlier follow new settings. A message has to pass the category's
 * threshold, then goes through the filter and `redact`, and finally meets the level of each
 * handler.
 */
import { redact } from 'app/core/redact'
import {
  type CategoryLevel,
  type Level,
  type LogHandler,
  type LogRecord,
  severity,
} from './records'

interface CategorySettings {
  level?: CategoryLevel
  handlers?: LogHandler[]
}

interface Category {
  level: CategoryLevel
  handlers: LogHandler[]
  /** The lowest severity that is logged. */
  threshold: number
}

type Filter = (record: LogRecord) => LogRecord

const categories = new Map<string, Category>()
let settings: Record<string, CategorySettings> = {}

export class Logger {
  constructor(
    readonly name: string,
    private readonly category: Category,
    private readonly filter?: Filter,
  ) {}

  get level() {
    return this.category.level
  }

  trace(message: string) {
    this.log('TRACE', message)
  }

  debug(message: string) {
    this.log('DEBUG', message)
  }

  info(message: string) {
    this.log('INFO', message)
  }

  warn(message: string) {
    this.log('WARN', message)
  }

  error(message: string) {
    this.log('ERROR', message)
  }

  isEnabledFor(level: Level) {
    return severity[level] >= this.category.threshold
  }

  log(level: Level, message: string) {
    if (!this.isEnabledFor(level)) return
    let record: LogRecord = { timestamp: Date.now(), level, loggerName: this.name, message }
    if (this.filter) record = this.filter(record)
    // Redacting after the filter also covers text that the filter has added.
    record = { ...record, message: redact(record.message) }
    for (const handler of this.category.handlers) {
      if (severity[level] < severity[handler.level ?? 'TRACE']) continue
      try {
        handler.handle(record)
      } catch {
        // A failed log line must not stop the operation.
      }
    }
  }

  /**
   * Returns a logger of the same category that passes its records through `filter` before writing
   * them.
   */
  withFilter(filter: Filter) {
    const { filter: first } = this
    // The earlier filter runs first, and the new one receives its result.
    return new Logger(this.name, this.category, first ? record => filter(first(record)) : filter)
  }
}

export function getLogger(name: string) {
  let category = categories.get(name)
  if (!category) {
    category = resolve(name)
    categories.set(name, category)
  }
  return new Logger(name, category)
}

/**
 * Sets level and handlers by dotted name. A category inherits missing settings from its parent
 * category, and finally from `root`.
 */
export function configureCategories(newSettings: Record<string, CategorySettings>) {
  settings = newSettings
  for (const [name, category] of categories) Object.assign(category, resolve(name))
}

function resolve(name: string): Category {
  const level = inherited(name, 'level') ?? 'IGNORE'
  const handlers = inherited(name, 'handlers') ?? []
  // Without handlers the threshold is infinite, so `log` returns before it builds a record.
  return { level, handlers, threshold: handlers.length ? severity[level] : severity.IGNORE }
}

function inherited<K extends keyof CategorySettings>(name: string, key: K): CategorySettings[K] {
  // For `app.actionLog.more`, this tries the full name, then `app.actionLog`, then `app`. Names
  // are only cut at dots, so `apple` inherits nothing from `app`. Level and handlers are looked up
  // separately and can come from different ancestors.
  for (let end = name.length; end > 0; end = name.lastIndexOf('.', end - 1)) {
    const value = settings[name.slice(0, end)]?.[key]
    if (value !== undefined) return value
  }
  return settings.root?.[key]
}
