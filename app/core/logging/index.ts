export {
  ConsoleHandler,
  EventHandler,
  formatRecord,
  type LogHandler,
  StderrHandler,
} from './handlers'
export { configureCategories, getLogger, type Logger } from './Logger'
export { type CategoryLevel, type Level, type LogRecord, severity } from './records'
