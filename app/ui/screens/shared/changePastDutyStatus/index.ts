export { ChangePastDutyStatus } from './ChangePastDutyStatus'
