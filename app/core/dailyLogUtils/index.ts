export { calculateDailyLogPeriod, convertStartTimeForDisplay } from './dailyLogPeriod'
