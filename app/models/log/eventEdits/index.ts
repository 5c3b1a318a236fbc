export { isYMPC } from './dayRules'
export { deleteLogEntry } from './deleteLogEntry'
export type { EditedDay, EditRefusal, EventEdit, EventEntry, ListedEvent } from './EventEdit'
export {
  checkTimeValidity,
  findNearestEvent,
  isDaylightTime,
  TimeCorrectionType,
  TimeOfDayPattern,
} from './pickedTime'
export { updateLogEntries } from './updateLogEntries'
export { updateSpecialUseTypeLogEntry } from './updateSpecialUseTypeLogEntry'
