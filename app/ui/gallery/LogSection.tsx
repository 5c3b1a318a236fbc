/*
 * Shows the log's rulers, table and event blocks with made-up data. The constants at the end build
 * one sample day, which most rulers, the zoomed ruler and the table share, so a change to it shows
 * in all of these. They are evaluated in order when the module loads: `timezone` and `at` must
 * come before the constants that use them, and `entries` before `day`. The two days with a clock
 * change are created during rendering instead.
 */
import type { DutyStatus } from 'app/models/log/dailyLogConstants'
import { calculateDailyLogPeriod, type DutyStatusEvent } from 'app/models/log/dailyLogUtils'
import { Button } from 'app/ui/components/Button'
import { LogRuler, type RulerDay } from 'app/ui/log/LogRuler'
import { LogEventBlock, LogEventUpdateBlock, LogTable } from 'app/ui/log/LogTable'
import { ZoomRuler } from 'app/ui/log/ZoomRuler'
import { useState } from 'react'
import { View } from 'react-native'
import { Section, Specimens } from './Specimens'

/**
 * In Chicago, clocks go forward on 2024-03-10 and back on 2024-11-03, which gives the days of 23
 * and 25 hours. The next two rulers move only the end of the 24-hour day, to 29 and 18 hours, and
 * keep its events.
 */
export function LogSection() {
  return (
    <Section title="The log">
      <Specimens name="LogRuler, a day of 24 hours">
        <Wide>
          <LogRuler log={day} showTotalHours />
        </Wide>
      </Specimens>
      <Specimens name="of 23 and 25 hours">
        <Wide>
          <LogRuler log={createDay('2024-03-10')} />
          <LogRuler log={createDay('2024-11-03')} />
        </Wide>
      </Specimens>
      <Specimens name="longer than its day, and shorter">
        <Wide>
          <LogRuler log={{ ...day, logEndTime: day.logEndTime.add({ hours: 5 }) }} />
          <LogRuler log={{ ...day, logEndTime: day.logEndTime.subtract({ hours: 6 }) }} />
        </Wide>
      </Specimens>
      <Specimens name="with driving to review, and with picked times">
        <Wide>
          <LogRuler log={day} logIssueType="assignEldEvents" logIssues={issues} issueIndex={1} />
          <LogRuler log={day} initialSelectorTime={at(15)} selectorTime={at(17.5)} />
        </Wide>
      </Specimens>
      <Specimens name="ZoomRuler">
        <Zoomed />
      </Specimens>
      <Specimens name="LogTable">
        <LogTable log={day} logEntries={entries} editable={false} />
      </Specimens>
      <Specimens name="LogEventBlock: a period, inserted, deleted; LogEventUpdateBlock">
        <LogEventBlock
          {...event}
          eventBlockType="eventPeriod"
          endTime={at(12)}
          endLocation="Gary"
        />
        <LogEventBlock {...event} eventBlockType="eventInsertion" remark="Fueling" />
        <LogEventBlock {...event} eventBlockType="eventDeletion" />
        <LogEventUpdateBlock
          {...event}
          newStartTime={at(9)}
          newDutyStatus="offDuty"
          newStartLocation="2mi N NE Omaha"
          annotation="Fueling"
          newAnnotation="Break"
          remark="As your receipt says"
        />
      </Specimens>
    </Section>
  )
}

/** Lets rulers extend over the gallery's margin, because they are as wide as the screen. */
function Wide({ children }: { children: React.ReactNode }) {
  // Centering lets a child that is wider than this view stick out equally on the left and right.
  // Aligned to the start, it would stick out on one side only.
  return <View style={{ alignItems: 'center', gap: 12 }}>{children}</View>
}

/**
 * Has its own state, so opening and closing the zoomed ruler doesn't render the whole section
 * again. The date text is written by hand and must be changed together with the date of `day`.
 */
function Zoomed() {
  const [visible, setVisible] = useState(false)
  return (
    <>
      <Button text="ZOOM" onPress={() => setVisible(true)} />
      <ZoomRuler
        log={day}
        visible={visible}
        dateString="Tuesday, May 14, 2024"
        onClose={() => setVisible(false)}
      />
    </>
  )
}

const timezone = 'America/Chicago'

/**
 * Gets the period from the app's own calculation instead of adding 24 hours, so days with a clock
 * change get their real length. Without events, a day has just its initial status, `sleeperBerth`.
 */
function createDay(date: string, dutyStatusEvents: readonly DutyStatusEvent[] = []): RulerDay {
  const startTime = '00:00:00'
  const { startTimeObj, endTimeObj } = calculateDailyLogPeriod(date, timezone, startTime)
  return {
    date,
    timezone,
    startTime,
    logStartTime: startTimeObj.toInstant(),
    logEndTime: endTimeObj.toInstant(),
    initialDutyStatus: 'sleeperBerth',
    initialDutyStatusSource: 'driver',
    initialDSSourceEventDutyStatus: 'sleeperBerth',
    dutyStatusEvents,
  }
}

/**
 * Converts hours since midnight of the sample day, so 6.25 becomes 375 minutes, or 06:15.
 * `Temporal` rejects fractions of a unit, so `hour * 60` must be a whole number. The fixed offset
 * is that of Chicago in May; another date may need another one.
 */
const at = (hour: number) =>
  Temporal.Instant.from('2024-05-14T00:00-05:00').add({ minutes: hour * 60 })

/**
 * Pairs of start hour and new status, in ascending order. The indexes below refer to positions in
 * this list: 2 is the break at 10:30 with a note, 3 is the driving at 11:00 without a location.
 * Inserting a pair before them moves these special cases to other events.
 */
const entries: readonly DutyStatusEvent[] = (
  [
    [6.25, 'onDuty'],
    [6.75, 'driving'],
    [10.5, 'offDuty'],
    [11, 'driving'],
    [14.75, 'onDuty'],
    [15, 'yardMove'],
    [15.5, 'onDuty'],
    [17, 'personalConveyance'],
    [18, 'offDuty'],
    [20, 'sleeperBerth'],
  ] satisfies [number, DutyStatus][]
).map(([hour, dutyStatus], index) => ({
  sequenceNo: index + 1,
  time: at(hour),
  eventType: 'dutyStatusChange',
  dutyStatus,
  eventCodes: { type: 0, status: 1 },
  location: index === 3 ? null : '7mi E Des Moines, IA',
  latitude: index === 3 ? 'M' : 41.6,
  notes: index === 2 ? 'Lunch' : null,
  eventSource: dutyStatus === 'driving' ? 'eld' : 'driver',
  originalEventSource: dutyStatus === 'driving' ? 'eld' : 'driver',
  originalEventDutyStatus: dutyStatus,
}))

const day = createDay('2024-05-14', entries)

/**
 * The times repeat the two driving periods in `entries`, 06:45 to 10:30 and 11:00 to 14:45, and
 * must be changed together with them.
 */
const issues = [
  { status: 'accepted', startTime: at(6.75), endTime: at(10.5) },
  { status: 'unprocessed', startTime: at(11), endTime: at(14.75) },
]

/**
 * Base props for the event blocks, which add or replace what differs: the period runs from 10:30
 * to 12:00, and the update moves the start to 09:00. `as const` keeps the status a literal type
 * instead of a plain string.
 */
const event = {
  startTime: at(10.5),
  timezone,
  dutyStatus: 'onDuty',
  startLocation: '7mi E Des Moines, IA',
} as const
