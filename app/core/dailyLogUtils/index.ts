export { calculateDailyLogPeriod, convertStartTimeForDisplay } from './dailyLogPeriod'
export { sortChangeRequests } from './sortChangeRequests'
