/*
 * Runs the ruler generator from options to finished output and compares labels, line coordinates,
 * dashes and colors with values worked out by hand. Each test spreads the same base day and
 * overrides only what it is about, so the base values influence every expected total. Positions
 * come back as fractions of the ruler's width, which is why hours appear as `9 / 24` or are
 * multiplied back into hours or minutes before comparing.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { generateLogRuler, type LogRulerOptions, scaleElements } from '.'

/**
 * An ordinary 24-hour day, off duty from midnight. Without `now`, the last status continues to the
 * end of the day, so a test that adds one change must count the hours up to 24:00 too.
 */
const day: LogRulerOptions = {
  date: '2024-01-16',
  timezone: 'US/Central',
  startTimeOfDay: '00:00:00',
  logEntries: [],
  renderEventType: 'driver',
  initialDutyStatus: 'offDuty',
}

/**
 * Every value is a distinct word instead of a real color, so an assertion shows which theme entry
 * was picked, such as `whiteColor` or `pureWhiteColor`.
 */
const colors = {
  goldColor: 'gold',
  grayTextColor: 'gray',
  greenColor: 'green',
  pureWhiteColor: 'pureWhite',
  redColor: 'red',
  whiteColor: 'white',
  dutyStatusColors: {
    drivingNormal: 'driving',
    drivingViolation: 'violation',
    offDuty: 'off',
    onDuty: 'on',
    sleeperBerth: 'sleeper',
  },
}

/** Creates a change such as "08:00 driving" on the day above. */
function change(text: string, more: object = {}) {
  // A text that ends in a space, such as "11:00 ", gives an empty duty status. Every change gets
  // sequence number 1 unless `more` replaces it, so tests that match by number must pass their
  // own.
  const [time, dutyStatus] = text.split(' ')
  const zoned = Temporal.ZonedDateTime.from(`${day.date}T${time}[US/Central]`)
  return { sequenceNo: 1, time: zoned.toInstant(), dutyStatus, ...more } as never
}

const at = (time: string) => Temporal.ZonedDateTime.from(`${day.date}T${time}[US/Central]`)
const round = (value: number) => Math.round(value * 10_000) / 10_000

afterEach(() => vi.useRealTimers())

// The changes are passed in the wrong order on purpose, because the generator has to sort them by
// time.
test('a drive is drawn between the statuses before and after it', () => {
  const ruler = generateLogRuler({
    ...day,
    colors,
    showTotalHours: true,
    logEntries: [change('12:30 offDuty'), change('08:00 driving')],
  })
  // Off duty is 0:00 to 8:00 plus 12:30 to 24:00, so 8:00 + 11:30 = 19:30. The fifth label is the
  // sum, which appears only with `showTotalHours`.
  expect(ruler.rightLabels).toEqual(['19:30', '0:00', '4:30', '0:00', '24:00'])
  expect(ruler.logEntryLines.map(line => line.key)).toEqual(['h0', 'v1', 'h1', 'v2', 'h2'])
  const [, , driving, back] = ruler.logEntryLines
  expect({ ...driving, x1: round(driving.x1), x2: round(driving.x2) }).toEqual({
    key: 'h1',
    x1: 0.3333,
    y1: 0.625,
    x2: 0.5208,
    y2: 0.625,
    strokeColor: 'driving',
    strokeWidth: 2,
    dashPattern: [],
  })
  // A vertical line takes the color of the status it leads to, not of the one it leaves.
  expect(back).toMatchObject({ y1: 0.625, y2: 0.125, strokeColor: 'off' })
  // With a width of 240 and a height of 80, 0.25 becomes 60 and 0.625 becomes 50.
  const [scaled] = scaleElements([{ ...back, x1: 0.25, x2: 0.5 }], 240, 80)
  expect(scaled).toEqual({ ...back, x1: 60, y1: 50, x2: 120, y2: 10 })
})

// There is one label more than ruler hours, as both edges are labeled. When the clocks are set
// back, 1 appears twice; when they are set forward, 2 is left out. A day from 6:30 to 6:30 needs a
// ruler from 6:00 to 7:00, so 25 hours.
test.each([
  ['an ordinary day', '2024-01-16', '00:00:00', 24, 'M 1 2 3 4 5 6 7 8 9 10 11 N', 25],
  ['a day when the clocks are set back', '2024-11-03', '00:00:00', 25, 'M 1 1 2', 26],
  ['a day when the clocks are set forward', '2024-03-10', '00:00:00', 23, 'M 1 3 4', 24],
  ['a day that does not start on the hour', '2024-01-16', '06:30:00', 25, '6 7 8', 26],
])(
  'the ruler shows the right hours for %s',
  (_, date, startTimeOfDay, columns, firstHours, hours) => {
    const ruler = generateLogRuler({ ...day, date, startTimeOfDay })
    expect(ruler.normalRulerHours).toBe(columns)
    expect(ruler.topLabels.join(' ')).toMatch(new RegExp(`^${firstHours}`))
    expect(ruler.topLabels).toHaveLength(hours)
  },
)

// 2:00 doesn't exist on March 10, so that day starts at 3:00 and the header names both times.
test.each([
  ['2024-01-16', '00:00:00', '12:00:00 AM'],
  ['2024-01-16', '13:05:00', '1:05:00 PM'],
  ['2024-03-10', '02:00:00', '2:00:00 AM (3:00:00 AM Effective Due to DST Clock Change)'],
])('the header for %s shows that the day starts at %s', (date, startTimeOfDay, text) => {
  const { headerText } = generateLogRuler({ ...day, date, startTimeOfDay })
  expect(headerText).toBe(`24-Hour Period Start Time:\n${text}`)
})

test('the ruler starts with the log on screen, but one day before the end of the log in print', () => {
  // This log lasts 26 hours, from 5:00 to 7:00 on the next day.
  const log = {
    ...day,
    logStartTime: at('05:00'),
    logEndTime: at('05:00').add({ days: 1, hours: 2 }),
  }
  const onScreen = generateLogRuler({ ...log, useSuppliedStart: true })
  const printed = generateLogRuler(log)
  expect(onScreen).toMatchObject({ rulerHours: 26, normalRulerHours: 24 })
  expect(onScreen.topLabels[0]).toBe('5')
  expect(printed).toMatchObject({ rulerHours: 24 })
  expect(printed.topLabels[0]).toBe('7')
  // The log's first two hours are left of the printed ruler, but they still count.
  expect(round(printed.logEntryLines[0].x1)).toBe(round(-2 / 24))
  expect(printed.rightLabels[0]).toBe('26:00')
})

// Half a second over 10 minutes of driving already counts as an 11th minute, but 5 ms doesn't.
// Sleeper berth time of 59:54 stays at 59 minutes, while 3 ms short of an hour still gives 1:00.
// Yard moves count as on duty and personal conveyance as off duty.
test.each([
  ['driving', '10:10:00.500', ['10:00', '0:00', '0:11', '0:00']],
  ['driving', '10:10:00.005', ['10:00', '0:00', '0:10', '0:00']],
  ['sleeperBerth', '10:59:59.997', ['10:00', '1:00', '0:00', '0:00']],
  ['sleeperBerth', '10:59:54', ['10:00', '0:59', '0:00', '0:00']],
  ['yardMove', '11:00', ['10:00', '0:00', '0:00', '1:00']],
  ['personalConveyance', '11:00', ['11:00', '0:00', '0:00', '0:00']],
])('the time of %s from 10:00 to %s is added to the right total', (status, end, labels) => {
  // The second change has an empty status, so the rest of the day counts toward no total.
  const logEntries = [change(`10:00 ${status}`), change(`${end} `)]
  expect(generateLogRuler({ ...day, logEntries }).rightLabels).toEqual(labels)
})

// Driving is dashed if the driver recorded it or if it was recorded with another status. On-duty
// time recorded by the driver stays solid, and a yard move has its own pattern even without an
// original recording.
test.each([
  ['driving', {}, []],
  ['driving', { originalEventSource: 'eld', originalEventDutyStatus: 'driving' }, []],
  ['driving', { originalEventSource: 'driver', originalEventDutyStatus: 'driving' }, [1.5, 1]],
  ['driving', { originalEventSource: 'eld', originalEventDutyStatus: 'onDuty' }, [1.5, 1]],
  ['onDuty', { originalEventSource: 'driver', originalEventDutyStatus: 'onDuty' }, []],
  ['yardMove', {}, [2, 1.5]],
])(
  'the line for %s has the right dashes if the original recording was %j',
  (status, original, dashPattern) => {
    const { logEntryLines } = generateLogRuler({
      ...day,
      logEntries: [change(`08:00 ${status}`, original)],
    })
    expect(logEntryLines.at(-1)?.dashPattern).toEqual(dashPattern)
  },
)

// Only the drive that is still going on turns red; the one from 6:00 to 7:00 keeps its normal
// color.
test('the graph of today ends now, in red while a limit is broken', () => {
  const { logEntryLines, rightLabels } = generateLogRuler({
    ...day,
    colors,
    now: at('09:00'),
    drivingStatus: 'violation',
    logEntries: [change('06:00 driving'), change('07:00 onDuty'), change('08:00 driving')],
  })
  expect(rightLabels).toEqual(['6:00', '0:00', '2:00', '1:00'])
  expect(logEntryLines.at(-1)).toMatchObject({ key: 'h3', x2: 9 / 24, strokeColor: 'violation' })
  expect(logEntryLines[2]).toMatchObject({ key: 'h1', strokeColor: 'driving' })
})

test('the graph of today ends with its day, even if the next log is created late', () => {
  // This is 2:00 on the next day, yet the total must stay at 24:00 instead of growing to 26:00.
  const now = at('23:00').add({ hours: 3 })
  const { rightLabels } = generateLogRuler({ ...day, now, showTotalHours: true })
  expect(rightLabels).toEqual(['24:00', '0:00', '0:00', '0:00', '24:00'])
})

// `now` is ten minutes before the last change, so that status gets a line of zero length at 7:00.
test('a status never ends before it starts, even if the clock is behind', () => {
  const logEntries = [change('06:00 driving'), change('07:00 onDuty')]
  const { logEntryLines } = generateLogRuler({ ...day, now: at('06:50'), logEntries })
  expect(logEntryLines.at(-1)).toMatchObject({ key: 'h2', x1: 7 / 24, x2: 7 / 24 })
})

test('unidentified driving starts from the status of the driver', () => {
  const events = [
    { sequenceNo: 7, time: at('10:00'), dutyStatus: 'driving' as const },
    { sequenceNo: 8, time: at('11:00'), dutyStatus: 'onDuty' as const },
  ]
  // Entries are linked to blocks by sequence number alone: number 20 is at 23:00 here but at 0:30
  // in its block.
  const logEntries = [
    change('09:00 sleeperBerth'),
    change('10:00 driving', { sequenceNo: 7, isUnidentified: true }),
    change('23:00 driving', { sequenceNo: 20, isUnidentified: true }),
  ]
  // Number 0 at the start of the log only sets the status, so no vertical line is drawn for it.
  const carriedOver = [
    { sequenceNo: 0, time: at('00:00'), dutyStatus: 'driving' as const },
    { sequenceNo: 20, time: at('00:30'), dutyStatus: 'onDuty' as const },
  ]
  const ruler = generateLogRuler({
    ...day,
    renderEventType: 'unidentified',
    showTotalHours: true,
    logEntries,
    udBlocks: [
      { startTime: at('10:00'), endTime: at('11:20'), dutyStatusEvents: events },
      { startTime: at('12:00'), endTime: at('13:00'), dutyStatusEvents: [] },
      { startTime: at('00:00'), endTime: at('00:30'), dutyStatusEvents: carriedOver },
    ],
  })
  const lines = ruler.logEntryLines.map(({ key, x1, y1, x2, y2 }) =>
    [key, round(x1 * 24), y1, round(x2 * 24), y2].join(' '),
  )
  // The block without events is dropped before numbering, so the third one becomes `ub1`. The
  // first line starts at 0.375 because the driver has been in the sleeper berth since 9:00.
  expect(lines).toEqual([
    'ub0_v7 10 0.375 10 0.625',
    'ub0_h8 10 0.625 11 0.625',
    'ub0_v8 11 0.625 11 0.875',
    'ub0_hend 11 0.875 11.3333 0.875',
    'ub1_h20 0 0.625 0.5 0.625',
    'ub1_v20 0.5 0.625 0.5 0.875',
    'ub1_hend 0.5 0.875 0.5 0.875',
  ])
  // Driving is 60 + 30 minutes, and on duty is 11:00 to 11:20.
  expect(ruler.rightLabels).toEqual([' ', ' ', '1:30', '0:20', '1:50'])

  const nothing = generateLogRuler({ ...day, renderEventType: 'unidentified' })
  expect([nothing.logEntryLines, nothing.rightLabels]).toEqual([[], [' ', ' ', '0:00', '0:00']])
})

test('picked times and issues to review are marked', () => {
  // The first issue lasts 5 minutes and is widened by 5 on both sides to 15, so minutes 595 to
  // 610. The second starts before the log and is cut off at 0.
  const logIssues = [
    { status: 'unprocessed', startTime: at('10:00'), endTime: at('10:05') },
    { status: 'accepted', startTime: at('00:00').subtract({ minutes: 5 }), endTime: at('01:00') },
    { status: 'rejected', startTime: at('11:00'), endTime: at('12:00') },
  ]
  // Index 2 is the rejected issue, which therefore turns gold instead of red.
  const marked = { ...day, colors, logIssues, selectedIssueIndex: 2 }
  const ruler = generateLogRuler({
    ...marked,
    logIssueType: 'assignEldEvents',
    initialSelector: at('06:00'),
    selector: at('12:00'),
  })
  expect(ruler.selectorLines).toMatchObject([
    { key: 'initialSelector', x1: 0.25, x2: 0.25, strokeColor: 'gray', fill: 'none' },
    { key: 'selector', x1: 0.5, y1: 0, x2: 0.5, y2: 1, strokeColor: 'white' },
  ])
  expect(
    ruler.logIssueBlocks.map(({ x1, x2, ...look }) => ({
      ...look,
      minutes: [round(x1 * 1440), round(x2 * 1440)],
    })),
  ).toEqual([
    { key: 'issue0', y1: 0, y2: 1, color: 'pureWhite', opacity: 0.5, minutes: [595, 610] },
    { key: 'issue1', y1: 0, y2: 1, color: 'green', opacity: 0.5, minutes: [0, 60] },
    { key: 'issue2', y1: 0, y2: 1, color: 'gold', opacity: 0.75, minutes: [660, 720] },
  ])
  expect(ruler.fleetManagerEditSelectors).toEqual([])

  // The first edit matches the entry at 6:00, which wins over its own 9:00. The second has no
  // matching entry and falls back to 12:00. The third has neither and gets no line.
  const edits = generateLogRuler({
    ...marked,
    logIssueType: 'fleetManagerLogEdits',
    logEntries: [change('06:00 onDuty', { sequenceNo: 5 })],
    logIssues: [
      { status: 'rejected', sourceEventSeqNo: 5, eldEvent: { time: at('09:00') } },
      { status: 'accepted', sourceEventSeqNo: 6, eldEvent: { time: at('12:00') } },
      { status: 'accepted', sourceEventSeqNo: 6, eldEvent: null },
    ],
  })
  expect(edits.fleetManagerEditSelectors).toMatchObject([
    { key: 'issue0', x1: 0.25, strokeColor: 'red' },
    { key: 'issue1', x1: 0.5, strokeColor: 'green' },
  ])
  expect(edits.logIssueBlocks).toEqual([])
})
