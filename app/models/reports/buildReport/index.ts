export { buildDailyReport, type LogBook } from './buildDailyReport'
