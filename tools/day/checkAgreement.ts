import { forceSync } from 'app/actions/sync'
import { getSid } from 'app/models/chat/channelEntries'
import { ViolationSubtypes } from 'app/models/log/violationConstants'
import type { DailyLog } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { until } from 'simulation/testing/chat'
import { readPhotos } from 'simulation/testing/papers'
import { expect } from 'vitest'
import { compareDrive } from '../drives/compareDrive'
import { checkLogBook } from '../soak/checkLogBook'
import type { DriversPhone } from './DriversPhone'
import { findUnlawful, type Offence } from './findUnlawful'
import type { Day } from './openDay'
import { type Doings, tripSteps } from './playDay'

/** So many seconds may be missing or too much: a few for each time that a phone has found the module. */
const allowedSeconds = 30

/** The logs must tell of all that the truck has driven, once. */
export function checkDriving({ coDriver, driver, truck }: Day) {
  const logs = [driver, coDriver].map(phone => phone.getState().dailyLogs.all)
  const { missedStarts, ...seconds } = compareDrive(logs, truck, Date.now())
  expect(missedStarts).toBe(0)
  expect(Math.max(...Object.values(seconds)), JSON.stringify(seconds)).toBeLessThan(allowedSeconds)
}

/** What the drivers have done must be on the back-end once, and the phones must have the same. */
export async function checkAgreement(day: Day, doings: Doings) {
  const { chat, db } = day.server
  const phones = [day.driver, day.coDriver]
  await day.settle()
  for (const phone of phones) await comeToRest(phone)

  const notes: string[] = []
  const texts: string[] = []
  for (const phone of phones) {
    const { dailyLogs, documents, messages, tripWorkflow, user } = phone.getState()
    const driverId = user!.remoteId!
    const events = await checkLogBook(
      db,
      driverId,
      dailyLogs.all.map(log => log.toBackend()),
    )
    notes.push(...findNotes(events))

    const channels = chat.getChannelsOf(driverId).map(({ id }) => chat.getMessages(id))
    texts.push(...channels.flat().map(({ text }) => text))
    const shown = messages.chatChannels.map(entry => {
      const all = chat.getMessages(getSid(entry)).map(({ text }) => text)
      const here = entry.channelMessages.map(({ text }) => text).reverse()
      expect(here).toEqual(all.slice(-here.length))
      return here
    })
    expect(shown).toHaveLength(channels.length)

    const own = documents.documents.map(({ remoteId }) => remoteId).sort()
    const sent = db.documents.filter(document => document.driver_id === driverId)
    expect(own).toEqual(sent.map(({ id }) => id).sort())
    for (const document of documents.documents) {
      const comment = document.responses.at(-1)!.value
      expect(await phone.do(() => readPhotos(document))).toEqual([comment])
    }
    const { unclaimed, others } = findOffences(dailyLogs.all)
    const unlawful = findUnlawful(dailyLogs.all, Date.now())
    expect(others.map(describe).sort()).toEqual(unlawful.map(describe).sort())
    expect(unclaimed.filter(({ start }) => day.truck.read(start).speed === 0)).toEqual([])
    expect(tripWorkflow).toMatchObject({ activeWorkflow: null, tripQueue: [] })
  }

  expectOnce(notes, doings.notes)
  expectOnce(texts, doings.messages)
  const read = (rows: readonly object[]) => rows.map(row => JSON.stringify(row))
  expectOnce(read(db.documents.all()), doings.receipts)
  expectOnce(read(db.dvirs.all()), doings.inspections)
  const tripEvents = db.trips.get(doings.tripId)!.events
  const steps = tripEvents.filter(({ type }) => type !== 'MERGE_EVENTS').map(describeStep)
  expect(steps.toSorted()).toEqual(tripSteps.toSorted())
}

async function comeToRest(phone: DriversPhone) {
  await phone.recover()
  await phone.act(forceSync(Object.values(SyncResources)))
  await until(() => {
    const { messages, sync } = phone.getState()
    const { failedResources, isSyncing, resources } = sync
    return !isSyncing && [...failedResources, ...resources, ...messages.unsentMessages].length === 0
  })
}

const describeStep = (event: { type: string; task_id?: unknown }) =>
  [event.type, event.task_id].filter(Boolean).join(' ')

function findNotes(events: readonly object[]) {
  return events.flatMap(event => JSON.stringify(event).match(/(?<="annotation":")[^"]+/g) ?? [])
}

/** Each text stands in one of the others, and in no second one. */
function expectOnce(found: readonly string[], texts: readonly string[]) {
  const counts = texts.map(text => [text, found.filter(other => other.includes(text)).length])
  expect(counts).toEqual(texts.map(text => [text, 1]))
}

/** What the logs of these days show, but for warnings. A violation over midnight stands in two. */
function findOffences(logs: readonly DailyLog[]) {
  const violations = logs
    .filter(({ date }) => date >= '2024-01-15')
    .flatMap(log => log.violations)
    .filter(({ isCleared, type }) => !isCleared && !type!.endsWith('WARNING'))
  const offences = Array.from(
    new Map(violations.map(violation => [violation.instanceId, violation])).values(),
    ({ subtype, startTime, endTime }): Offence => ({
      subtype: subtype!,
      start: startTime.epochMilliseconds,
      end: endTime?.epochMilliseconds ?? Date.now(),
    }),
  )
  const isUnclaimed = ({ subtype }: Offence) => subtype === ViolationSubtypes.UnidentifiedDriving
  return {
    /** Driving that a module has recorded, and that the driver hasn't said anything of. */
    unclaimed: offences.filter(isUnclaimed),
    others: offences.filter(offence => !isUnclaimed(offence)),
  }
}

/** To ten seconds, since the application counts whole ones. */
const describe = ({ subtype, start, end }: Offence) =>
  `${subtype} ${[start, end].map(time => new Date(1e4 * Math.round(time / 1e4)).toISOString())}`
