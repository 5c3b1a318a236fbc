export { type Buffer, buffers, type Channel } from './Channel'
export { call, delay, put, putResolve } from './calls'
export { createTaskRunner, getServices } from './createTaskRunner'
export { isInterrupt, rethrowInterrupt } from './interrupts'
export { all, callInThread, join, race } from './joins'
export { mapInSlices } from './mapInSlices'
export { actionChannel, eventChannel, flush, take, takeEvery } from './takes'
export {
  detach,
  interrupt,
  kill,
  setErrorHandler,
  shield,
  thread,
  waitForInterrupt,
} from './threads'
export type {
  Body,
  Operation,
  TaskContext,
  TaskHandle,
} from './types'
