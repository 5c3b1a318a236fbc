export { formatLogDate, LogDayScreen } from './LogDayScreen'
export type { LogDayExits } from './useLogDay'
