export { captureConsole } from './captureConsole'
export { FileHandler } from './FileHandler'
export { EventHandler, LineHandler } from './handlers'
export { configureCategories, getLogger, type Logger } from './Logger'
export {
  type CategoryLevel,
  formatRecord,
  type Level,
  type LogHandler,
  type LogRecord,
  severity,
} from './records'
