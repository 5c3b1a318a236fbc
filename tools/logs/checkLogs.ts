import { deepStrictEqual } from 'node:assert'
import { describeLostChanges } from 'app/actions/profile'
import { assert } from 'app/core/assert'
import { formatPattern } from 'app/core/time/pattern'
import { EventTypes, MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { EventType } from 'app/models/log/eldEventCodes'
import { LogDate } from 'app/models/log/LogDate'
import { DailyLog } from 'app/models/ModelRegistry'
import { findDemoDriver } from 'simulation/backend/seed'
import type { UploadedLogEvent } from 'simulation/backend/tables'
import { getSentLogs } from 'simulation/testing/twoPhones'
import type { Entry } from './Diary'
import { timezones } from './incidents'
import type { LogPhone } from './LogPhone'
import type { Game } from './playGame'

/** Checks that the phone shows the backend's logs. Notes the changes that it reports as lost. */
export async function checkPhone(phone: LogPhone, { diary, server }: Game) {
  const text = await phone.do(({ dispatch }) => dispatch(describeLostChanges()))
  for (const line of text.split('\n')) if (line.startsWith('•')) diary.lost.add(line)

  const { all, awaitedDays, maxEldSequenceNo, maxSequenceNo } = phone.logs
  assert(awaitedDays.length === 0, `phone ${phone.number} lacks logs: ${awaitedDays}`)
  const { logs, sequence_no } = server.db.getLogBook(findDemoDriver(server.db).id)
  const numbers = getSentLogs(server).flatMap(log => log.eldEvents.map(event => event.sequenceNo!))
  assert(
    maxSequenceNo >= sequence_no && maxEldSequenceNo >= Math.max(...numbers),
    `phone ${phone.number} would use numbers again`,
  )
  // Older logs aren't downloaded to other phones.
  const firstDate = LogDate.latest(MaxDaysToSync, phone.carrier).at(-1)!
  deepStrictEqual(
    toComparable(
      all.map(log => log.toBackend()),
      firstDate,
    ),
    toComparable(logs, firstDate),
    `phone ${phone.number} has other logs`,
  )
}

/** Leaves out the highest ELD number of each log, which may belong to an event that was lost. */
const toComparable = (logs: readonly { date?: unknown }[], firstDate: string) =>
  logs
    .filter(({ date }) => date! >= firstDate)
    .map(log => JSON.parse(JSON.stringify({ ...log, max_eld_sequence_no: undefined })))

/** Checks that the backend has each entry once, or that the driver was told that it's lost. */
export async function checkDiary({ diary, server }: Game) {
  const { id } = findDemoDriver(server.db)
  const sent = (await server.db.readAppended(`dailyLogEvents-${id}`)) as UploadedLogEvent[]
  const added = sent.filter(({ type }) => type === EventTypes.ADD_ELD_EVENT)
  const sentNumbers = added.map(({ payload }) => (payload as { sequence_no: number }).sequence_no)
  const logs = getSentLogs(server)
  const events = logs.flatMap(log => log.eldEvents)
  const numbers = events.map(({ sequenceNo }) => sequenceNo!)
  checkUnique(
    'sent',
    sent.map(event => event.sequence_no),
  )
  checkUnique('sent ELD', sentNumbers)
  checkUnique('ELD', numbers)
  // A correction keeps the time of the entry that it replaces, so only one of them may be active.
  const entered = events.filter(
    event => event.isActiveForDriver && event.annotation?.startsWith('note'),
  )
  checkUnique(
    'entered',
    entered.map(event => event.eventDateTime.epochMilliseconds),
  )
  const unsent = numbers.filter(number => !sentNumbers.includes(number))
  assert(unsent.length === 0, `the logs have ELD events that were never sent: ${unsent}`)
  for (const entry of diary.entries) {
    const { isCovered, isReplaced, kind, note } = entry
    const found = events.filter(
      ({ annotation, eventType }) => annotation === note && eventType !== EventType.UseTypeChange,
    )
    const count = found.filter(event => event.isActiveForDriver).length
    const isAskedAbout = found.some(event => event.isUnidentified)
    const times = timezones.map(zone => describeTime(entry, zone))
    const isToldLost = [...diary.lost].some(text => times.some(time => text.includes(time)))
    assert(count <= 1, `${note} stands ${count} times`)
    const instant = Temporal.Instant.fromEpochMilliseconds(entry.time)
    const useType = logs[DailyLog.findIndexForTime(logs, instant)]?.getUseTypeAt(instant)
    assert(kind !== 'drive' || count === 0 || !useType, `${note} is not driving any more`)
    if (isReplaced) assert(count === 0 || isToldLost, `${note} is back`)
    else if (kind === 'found') assert(found.length > 0 || isOld(entry), `${note} is nowhere`)
    else if (kind !== 'halt' && !isCovered)
      assert(count === 1 || isAskedAbout || isToldLost, `${note} is lost without a word`)
  }
  for (const log of logs)
    assert(!log.isSigned || diary.hasSigned(log), `the driver has signed another ${log.date}`)
}

function checkUnique(kind: string, numbers: readonly number[]) {
  const doubled = numbers.filter((number, index) => numbers.indexOf(number) !== index)
  assert(doubled.length === 0, `${kind} events have the same numbers or times: ${doubled}`)
}

/** True for days that the backend no longer sends. Phones don't ask about driving on them. */
const isOld = ({ time }: Entry) => time < Date.now() - 86_400_000 * MaxDaysToSync

/** Formats the time as the phones do. */
const describeTime = ({ time }: Entry, timezone: string) =>
  formatPattern(
    Temporal.Instant.fromEpochMilliseconds(time).toZonedDateTimeISO(timezone),
    'h:mm A on MMMM D',
  )
