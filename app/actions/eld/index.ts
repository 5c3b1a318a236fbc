import { REPLY_CONTINUE_PC, REPLY_STOPPED_WHILE_DRIVING } from './types'

export { certifyDailyLog } from './certifyDailyLog'
export { setCurrentDutyStatus, setDutyStatusAt } from './dutyStatus'
export { type CurrentStatus, getCurrentStatus, recordStatus } from './recordStatus'
export * from './types'
export { setCurrentUseType } from './useType'
export { waitForLocation } from './waitForLocation'

/** Marks the inactive duty statuses that are recorded during a special use type. */
export const SUT_PLACEHOLDER_EVENT_COMMENT = 'Inactive ELD event recorded during PC/YM'

/** How long the driver of a stopped truck has to answer the prompt. */
export const STOPPED_ANSWER_SECONDS = 60

/** Sends the driver's answer to the prompt that appears when the truck stops while driving. */
export const replyToStoppedWhileDriving = (continueDriving: boolean) => ({
  type: REPLY_STOPPED_WHILE_DRIVING,
  continueDriving,
})

export const replyToContinuePC = (continuePC: boolean) => ({ type: REPLY_CONTINUE_PC, continuePC })
