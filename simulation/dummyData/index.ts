export { loadDummyDVIRs } from './loadDummyDVIRs'
export { loadDummyLogHistory } from './loadDummyLogHistory'
export { requestEventEdit, requestHeaderEdit } from './managerRequests'
