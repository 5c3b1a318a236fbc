export {
  type Assignment,
  convertAssignment,
  endsSpecialUse,
  getAssignedNos,
} from './convertAssignment'
export {
  type ConvertedAssignment,
  type ConvertedChangeRequest,
  type ConvertedEventEdit,
  type ConvertedHeaderEdit,
  convertChangeRequest,
} from './convertChangeRequest'
export {
  type ConvertedDailyLog,
  convertDailyLog,
  convertDailyLogs,
  convertLogDay,
  getInitialDutyStatusInfo,
} from './convertDailyLog'
export { calculateDailyLogPeriod, convertStartTimeForDisplay } from './dailyLogPeriod'
export { convertDailyLogReportEvents } from './dailyLogReport'
export { getDutyStatusCode, mapDutyStatus } from './dutyStatus'
export {
  type DutyStatusEvent,
  type EventSource,
  getOriginalSourceEvent,
  reduceDutyStatusEvent,
} from './dutyStatusEvents'
export { findContinuedDriving, hasLostDriving, isEldDriving } from './eldDriving'
export { findEntriesAhead, isAhead } from './entriesAhead'
export { convertDutyStatusEventFields, convertUseTypeEventFields } from './eventFields'
export { calculatePendingIssues, eventIsMissingLocation, hasOpenIssue } from './pendingIssues'
export { hasRecordedDrivingAt } from './recordedDriving'
export { findRepeatedEvent } from './repeatedEvents'
export {
  sortChangeRequests,
  sortLogEntries,
  sortLogs,
} from './sorting'
export {
  beginsDriving,
  describeStatusAt,
  describeStatusChange,
  endsEntry,
  isLogin,
  isStatusChange,
} from './statusChanges'
export {
  retrieveLatestVehicleInstanceId,
  retrieveVehicleInfoAtTime,
  wasConnectedAfter,
} from './vehicleAtTime'
