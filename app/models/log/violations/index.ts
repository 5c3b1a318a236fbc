export { findViolations } from './findViolations'
export { recordViolations } from './recordViolations'
