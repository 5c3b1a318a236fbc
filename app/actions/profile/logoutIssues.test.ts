/*
 * Checks which logs count as uncertified at the logout, and how pairs of duty status and use type
 * are shown and classified. Both tests build a partial state around the same log of March 20.
 */
import { EventCode } from 'app/models/log/eldEventCodes'
import { DailyLog, User } from 'app/models/ModelRegistry'
import type { State } from 'app/types'
import { expect, test } from 'vitest'
import { getLogoutIssues, getStatusText, isInMovingStatus } from './logoutIssues'

const { OffDuty, Driving, OnDuty } = EventCode.DutyStatusChange
const { Normal, APU, YardMoves } = EventCode.UseTypeChange

const time = Temporal.Instant.fromEpochMilliseconds(0)
const createLog = (date: string, isSigned = false) =>
  new DailyLog({ date, isSigned, startTime: time, endTime: time })
/**
 * Unsigned, yet never an issue itself: `getLogoutIssues` skips it by comparing objects, so `today`
 * and `all` must hold this same instance.
 */
const today = createLog('2024-03-20')

// The first date that counts is `2 - MaxDaysToSync` days from today. These cases pin it to March
// 6, which is 14 days before March 20.
test.each([
  ['2024-03-05', false],
  ['2024-03-06', true],
  ['2024-03-19', true],
])('an unsigned log of %s is an issue on March 20: %s', (date, isIssue) => {
  const getIssues = (isSigned: boolean) =>
    getLogoutIssues({
      dailyLogs: { today, all: [createLog(date, isSigned), today] },
      user: new User({ exemptFromHosRules: true }),
    } as unknown as State)
  const exempt = 'You are registered as an exempt driver.'
  expect(getIssues(true)).toEqual([exempt])
  expect(getIssues(false)).toEqual(
    isIssue ? ['You have uncertified logs to review.', exempt] : [exempt],
  )
})

// The use type can override the duty status: APU turns both Driving and OffDuty into personal
// conveyance. The unknown status 99 is shown as off duty.
test.each([
  [Driving, Normal, 'DRIVING', true],
  [Driving, APU, 'OFF DUTY PERSONAL CONVEYANCE', true],
  [OffDuty, APU, 'OFF DUTY PERSONAL CONVEYANCE', true],
  [OnDuty, YardMoves, 'ON DUTY YARD MOVE', true],
  [OnDuty, Normal, 'ON DUTY NOT DRIVING', false],
  [99, Normal, 'OFF DUTY', false],
])(
  'status %s with use type %s is shown as %s, and the truck moves: %s',
  (currentDutyStatus, currentUseType, ...expected) => {
    const log = today.clone({ currentDutyStatus, currentUseType })
    const state = { dailyLogs: { today: log } } as State
    expect([getStatusText(state), isInMovingStatus(state)]).toEqual(expected)
  },
)
