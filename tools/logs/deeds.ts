/*
 * Acts on a phone's store like a driver or the module and notes the result in the diary, against
 * which the logs are checked later. The number passed in selects the variant of a deed. The diary
 * is only changed after the phone's action has succeeded, so a deed that fails leaves no entry,
 * though its note number is used up. Deeds without anything to act on return `nothing`.
 */
import { addLocalUnidentifiedEvents, processChangeRequest } from 'app/actions/changeRequests'
import { deleteEldEvent, editHeaderFields, updateDailyLogs } from 'app/actions/dailyLog'
import { recordStatus, setCurrentUseType } from 'app/actions/eld'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import { LogIssueStatus } from 'app/models/log/dailyLogConstants'
import { EventCode, EventRecordOrigin } from 'app/models/log/eldEventCodes'
import { ChangeRequests, type ELDEvent } from 'app/models/ModelRegistry'
import { dutyStatus, vehicle } from 'simulation/testing/changeRequests'
import { type Phone, record, sign } from 'simulation/testing/twoPhones'
import type { Diary } from './Diary'

const { Driving, OffDuty, OnDuty, SleeperBerth } = EventCode.DutyStatusChange
const { APU, Normal, YardMoves } = EventCode.UseTypeChange
const { AssignLocalEldEvents, EditEldEvent, EditHeaderFields } = ChangeRequests

/** The first three are chosen most often. */
const statuses = [
  { dutyStatus: OffDuty, useType: Normal },
  { dutyStatus: SleeperBerth, useType: Normal },
  { dutyStatus: OnDuty, useType: Normal },
  { dutyStatus: OffDuty, useType: APU },
  { dutyStatus: OnDuty, useType: YardMoves },
]

/** What the driver does with the logs, or the module records. Each returns a description. */
export const deeds = {
  async work(phone, diary, value) {
    const note = diary.nextNote()
    // Remainders 0 to 4 pick directly, while 5 to 8 miss the list and fall back to the first
    // three. So 7 finds no `statuses[7]` and takes `statuses[1]`, the sleeper berth.
    await phone.dispatch(recordStatus(statuses[value % 9] ?? statuses[value % 3], note, 'Depot'))
    diary.entries.push({ note, time: Date.now(), kind: 'own' })
    return note
  },
  async drive(phone, diary) {
    const { today } = phone.getState().dailyLogs
    const isDriving = today?.currentDutyStatus === Driving
    // The driver drives off instead of continuing personal conveyance or the yard move.
    if (today?.currentUseType) await phone.dispatch(setCurrentUseType(Normal, null, false))
    const note = diary.nextNote()
    await record(phone, isDriving ? OnDuty : Driving, note)
    const kind = isDriving ? 'halt' : 'drive'
    diary.entries.push({ note, time: Date.now(), kind })
    return `${note}, a ${kind}`
  },
  async correct(phone, diary, value) {
    const own = pickOwnEvent(phone, value)
    if (!own) return 'nothing'
    const { date, event } = own
    const { sequenceNo: sourceSequenceNo } = event
    const annotation = diary.nextNote()
    await phone.dispatch(
      updateDailyLogs(updater => {
        // Both steps belong to one update. The copy keeps the time and refers to the old event by
        // its number, but doesn't take over that number, since no two ELD events may share one.
        updater.deleteEldEvent(date, sourceSequenceNo!)
        updater.addEldEvent(date, event.clone({ annotation, sourceSequenceNo, sequenceNo: null }))
      }),
    )
    return diary.correct(event.annotation!, annotation)
  },
  async remove(phone, diary, value) {
    const own = pickOwnEvent(phone, value)
    if (!own) return 'nothing'
    await phone.dispatch(deleteEldEvent(own.event.sequenceNo!, own.date))
    const entry = diary.find(own.event.annotation!)
    // The entry stays in the diary, so that the check notices if the event comes back.
    entry.isReplaced = true
    return entry.note
  },
  async editHeader({ dispatch, getState }, _, value) {
    // Every fourth value picks the second latest log, which is undefined if there is just one.
    // Those values are even, so that older log only gets `shippingInfo`.
    const log = getState().dailyLogs.all.at(value % 4 === 0 ? -2 : -1)
    if (!log) return 'nothing'
    const field = value % 2 ? 'trailerInfo' : 'shippingInfo'
    await dispatch(editHeaderFields(log.date, { [field]: `${value}` }))
    return `${field} of ${log.date}`
  },
  async sign(phone, diary, value) {
    const { date } = phone.getState().dailyLogs.all.at(value % 3 ? -2 : -1) ?? {}
    if (!date) return 'nothing'
    await sign(phone, date)
    // Read the log again, because the diary must remember the content as it was signed. If the log
    // is still unsigned, the diary stays unchanged.
    const log = phone.getState().dailyLogs.byDate[date]
    if (log.isSigned) diary.sign(log)
    return date
  },
  /** Adds driving that was recorded while no driver was logged in. */
  async findDrive(phone, diary) {
    const { today } = phone.getState().dailyLogs
    if (!today) return 'nothing'
    const note = diary.nextNote()
    const now = Temporal.Now.instant()
    // The drive lasts 30 minutes, so it ended 20 minutes and 7 seconds ago. Only its start carries
    // the note, so the diary doesn't follow the other event.
    const start = now.subtract({ minutes: 50, seconds: 7 })
    const eldEvents = [
      dutyStatus(Driving, start).clone({ annotation: note, isUnidentified: true }),
      dutyStatus(OnDuty, start.add({ minutes: 30 })).clone({ isUnidentified: true }),
    ]
    const payload = new AssignLocalEldEvents.Payload({ vehicle, eldEvents })
    await phone.dispatch(addLocalUnidentifiedEvents([new AssignLocalEldEvents({ payload })]))
    diary.entries.push({ note, time: start.epochMilliseconds, kind: 'found' })
    return note
  },
  async answer({ dispatch, getState }, diary, value) {
    const request = getState().changeRequests.all.find(({ isClosed }) => !isClosed)
    if (!request) return 'nothing'
    const { ACCEPTED, REJECTED } = ChangeRequestStatus
    if (request instanceof EditHeaderFields) {
      const fields = request.payload.fields.map(({ field, value }) => ({
        field,
        value,
        status: LogIssueStatus.Accepted,
      }))
      await dispatch(processChangeRequest({ request, status: ACCEPTED, fields }))
      return 'to the office'
    }
    const status = value % 3 ? ACCEPTED : REJECTED
    await dispatch(processChangeRequest({ request, status }))
    if (request instanceof EditEldEvent) {
      const { eldEvent, sourceEventSeqNo } = request.payload
      const { all } = getState().dailyLogs
      // Search the inactive events, too, as the answer may already have replaced the source.
      const source = all.flatMap(log => log.eldEvents).find(e => e.sequenceNo === sourceEventSeqNo)
      // Whatever the status, the diary marks both notes as covered, so the final check accepts
      // either of them, but neither twice.
      return diary.answer(source!.annotation!, eldEvent!.annotation!)
    }
    const [start, end] = [request.startTime!, request.endTime!]
    // Accepted driving may replace entries in its span. A rejection excuses none of them.
    if (status === ACCEPTED) diary.cover(start.epochMilliseconds, end.epochMilliseconds)
    return `${status} the drive of ${request.startTime}`
  },
} satisfies Record<string, (phone: Phone, diary: Diary, value: number) => Promise<string>>

/** Picks a status that the driver entered. Personal conveyance and yard moves have two events. */
function pickOwnEvent({ getState }: Phone, value: number) {
  // `hasOne` comes first, while the list still has the day's other active events. After the other
  // filters, the second event of a yard move could be gone and its note would look single.
  const own = getState().dailyLogs.all.flatMap(({ activeEldEvents, date }) =>
    activeEldEvents
      .filter(({ annotation }, _, events) => hasOne(events, annotation))
      .filter(({ annotation }) => annotation?.startsWith('note'))
      .filter(({ eventRecordOrigin }) => eventRecordOrigin === EventRecordOrigin.DriverEdit)
      .map(event => ({ date, event })),
  )
  // Without any own events this is `own[NaN]`, so undefined, which the callers must expect.
  return own[value % own.length]
}

const hasOne = (events: readonly ELDEvent[], note: string | null) =>
  events.filter(({ annotation }) => annotation === note).length === 1
