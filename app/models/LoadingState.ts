/** The phases of the app's start, in order. */
export const LoadingState = Object.freeze({
  PRE_INIT: Object.freeze({ name: 'PRE_INIT', value: 0 }),
  INIT_SERVICES: Object.freeze({ name: 'INIT_SERVICES', value: 1 }),
  INIT_SAGAS: Object.freeze({ name: 'INIT_SAGAS', value: 2 }),
  RUNNING: Object.freeze({ name: 'RUNNING', value: 3 }),
})

export type LoadingState = (typeof LoadingState)[keyof typeof LoadingState]
