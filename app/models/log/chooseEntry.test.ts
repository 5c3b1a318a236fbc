import { expect, test } from 'vitest'
import { chooseEntry, type Entry } from './chooseEntry'
import { DutyStatus } from './dailyLogConstants'

const { Driving, OffDuty, OnDuty, YardMove } = DutyStatus

const toTime = (text: string) => Temporal.Instant.from(`2026-03-05T${text}Z`)

/** Creates an entry for a status that the driver tapped when it started. */
const tap = (status: DutyStatus, time: string): Entry => ({
  time: toTime(time),
  status,
  drivenUntil: null,
  isFromMemory: false,
  correction: null,
})

/** Creates an entry whose time the driver picked later, or the phone guessed. */
const remember = (status: DutyStatus, time: string): Entry => ({
  ...tap(status, time),
  isFromMemory: true,
})

/** Creates an entry for driving that the module recorded. Without an end, the driving continues. */
const drive = (from: string, to?: string): Entry => ({
  ...tap(Driving, from),
  drivenUntil: to ? toTime(to) : null,
})

const correct = (entry: Entry, of: string, madeAt: string): Entry => ({
  ...entry,
  correction: { of: toTime(of), madeAt: toTime(madeAt) },
})

const recorded = drive('09:00:20', '11:00:20')
const rest = tap(OffDuty, '08:00:10')

// This phone was offline. The backend has the entries of the driver's other phone.
test.each<[string, ours: Entry, theirs: Entry, 'ours' | 'theirs' | 'both']>([
  // Corrections
  [
    'both phones corrected the same entry, the other phone last',
    correct(rest, '08:00:30', '12:00'),
    correct(rest, '08:00:30', '13:00'),
    'theirs',
  ],
  [
    'both phones corrected the same entry, this phone last',
    correct(rest, '08:00:30', '13:00'),
    correct(rest, '08:00:30', '12:00'),
    'ours',
  ],
  [
    'the phones corrected different entries',
    correct(rest, '08:00:30', '13:00'),
    correct(tap(OnDuty, '10:00:10'), '10:00:30', '12:00'),
    'both',
  ],

  // Driving that this phone recorded
  [
    'the driver entered the drive on the other phone, with a start in the same minute',
    recorded,
    remember(Driving, '09:00'),
    'ours',
  ],
  [
    'the driver entered the end of the drive on the other phone, some minutes too early',
    recorded,
    remember(OnDuty, '10:50'),
    'ours',
  ],
  [
    'the other phone only knew the start of the drive, and guessed the end',
    recorded,
    remember(OnDuty, '09:00:21'),
    'ours',
  ],
  [
    'the driver tapped a status on the other phone, while this one showed driving',
    recorded,
    tap(OnDuty, '10:15:30'),
    'both',
  ],
  [
    'the driver entered the end of a drive that this phone never saw end',
    drive('09:00:20'),
    remember(OnDuty, '10:50'),
    'both',
  ],
  ['the driver entered a status for after the drive', recorded, remember(OffDuty, '11:30'), 'both'],

  // Driving that the other phone recorded
  [
    'the driver tapped a status on this phone, while the other one recorded driving',
    tap(OnDuty, '10:15:30'),
    recorded,
    'theirs',
  ],
  [
    'the driver entered the drive on this phone, with a start in the same minute',
    remember(Driving, '09:00'),
    recorded,
    'theirs',
  ],
  [
    'the driver tapped a status on this phone at the end of the drive',
    tap(OnDuty, '11:00:20'),
    recorded,
    'both',
  ],
  [
    'the driver tapped a status here after the other phone had lost its module during a drive',
    tap(OnDuty, '10:15:30'),
    drive('09:00:20'),
    'both',
  ],

  // The same status on both phones
  [
    'the driver entered the status again on the other phone',
    tap(OnDuty, '08:20:20'),
    remember(OnDuty, '08:20'),
    'theirs',
  ],
  [
    'the driver entered another status for the same minute',
    tap(YardMove, '08:20:20'),
    remember(OnDuty, '08:20'),
    'both',
  ],
  [
    'the driver entered the same status for another minute',
    tap(OnDuty, '08:20:20'),
    remember(OnDuty, '08:25'),
    'both',
  ],
])('the right entry stays in the log if %s', (_, ours, theirs, kept) => {
  expect(chooseEntry(ours, theirs)).toBe(kept)
})
