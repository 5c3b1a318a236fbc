import { ViolationSubtypes } from 'app/models/log/violationConstants'
import { DailyLog } from 'app/models/ModelRegistry'
import type { Store } from 'app/store'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { expect } from 'vitest'
import { checkLogBook } from './checkLogBook'
import { findUnlawful, type Offense } from './findUnlawful'

/** What the drivers have done. Each text is unique. */
export interface DriverActions {
  notes: string[]
  messages: string[]
  receipts: string[]
  inspections: string[]
  tripId: string
}

/** Returns what a phone shows, as JSON. Browsers get it as text, so it can't use anything else. */
export function readPhone({ getState }: Pick<Store, 'getState'>): string {
  const { dailyLogs, documents, messages, tripWorkflow, user } = getState()
  return JSON.stringify({
    driverId: user!.remoteId,
    logs: dailyLogs.all.map(log => log.toBackend()),
    documents: documents.documents.map(({ remoteId }) => remoteId),
    channels: messages.chatChannels.map(({ chatChannel, channelMessages }) => ({
      id: chatChannel.twilioSid,
      texts: channelMessages.map(({ text }) => text).reverse(),
    })),
    trips: [tripWorkflow.activeWorkflow, ...tripWorkflow.tripQueue].filter(Boolean).length,
  })
}

interface Shown {
  driverId: string
  logs: object[]
  documents: string[]
  channels: { id: string; texts: string[] }[]
  trips: number
}

/**
 * Checks that the backend has everything that the drivers did, once, that their phones show the
 * same, and that the logs have no violations except the lawful ones. Returns these, and the driving
 * that the drivers haven't claimed.
 */
export async function compareRecords(
  { chat, db }: BackendServer,
  phones: readonly string[],
  driverActions: DriverActions,
  tripSteps: readonly string[],
) {
  const notes: string[] = []
  const texts: string[] = []
  const unclaimed: Offense[] = []
  const unlawful: Offense[] = []
  for (const phone of phones) {
    const { driverId, logs, documents, channels, trips } = JSON.parse(phone) as Shown
    const events = await checkLogBook(db, driverId, logs)
    notes.push(...findNotes(events))

    const own = chat.getChannelsOf(driverId).map(({ id }) => chat.getMessages(id))
    texts.push(...own.flat().map(({ text }) => text))
    expect(channels).toHaveLength(own.length)
    for (const { id, texts: here } of channels) {
      const all = chat.getMessages(id).map(({ text }) => text)
      expect(here).toEqual(all.slice(-here.length))
    }

    const sent = db.documents.filter(document => document.driver_id === driverId)
    expect(documents.toSorted()).toEqual(sent.map(({ id }) => id).sort())
    expect(trips).toBe(0)

    const dailyLogs = logs.map(log => DailyLog.fromBackend(log))
    const offences = findOffences(dailyLogs)
    const expected = findUnlawful(dailyLogs, Date.now())
    expect(offences.others.map(describe).sort()).toEqual(expected.map(describe).sort())
    unlawful.push(...expected)
    unclaimed.push(...offences.unclaimed)
  }

  expectOnce(notes, driverActions.notes)
  expectOnce(texts, driverActions.messages)
  const read = (rows: readonly object[]) => rows.map(row => JSON.stringify(row))
  expectOnce(read(db.documents.all()), driverActions.receipts)
  expectOnce(read(db.dvirs.all()), driverActions.inspections)
  const tripEvents = db.trips.get(driverActions.tripId)!.events
  const steps = tripEvents.filter(({ type }) => type !== 'MERGE_EVENTS').map(describeStep)
  expect(steps.toSorted()).toEqual(tripSteps.toSorted())
  return { unclaimed, unlawful }
}

const describeStep = (event: { type: string; task_id?: unknown }) =>
  [event.type, event.task_id].filter(Boolean).join(' ')

function findNotes(events: readonly object[]) {
  return events.flatMap(event => JSON.stringify(event).match(/(?<="annotation":")[^"]+/g) ?? [])
}

/** Checks that each text is in exactly one of the others. */
export function expectOnce(found: readonly string[], texts: readonly string[]) {
  const counts = texts.map(text => [text, found.filter(other => other.includes(text)).length])
  expect(counts).toEqual(texts.map(text => [text, 1]))
}

/** Finds the violations of these days, except warnings. If one spans midnight, two logs have it. */
function findOffences(logs: readonly DailyLog[]) {
  const violations = logs
    .filter(({ date }) => date >= '2024-01-15')
    .flatMap(log => log.violations)
    .filter(({ isCleared, type }) => !isCleared && !type!.endsWith('WARNING'))
  const offences = Array.from(
    new Map(violations.map(violation => [violation.instanceId, violation])).values(),
    ({ subtype, startTime, endTime }): Offense => ({
      subtype: subtype!,
      start: startTime.epochMilliseconds,
      end: endTime?.epochMilliseconds ?? Date.now(),
    }),
  )
  const isUnclaimed = ({ subtype }: Offense) => subtype === ViolationSubtypes.UnidentifiedDriving
  return {
    /** Driving that a module has recorded and that the driver hasn't answered for. */
    unclaimed: offences.filter(isUnclaimed),
    others: offences.filter(offence => !isUnclaimed(offence)),
  }
}

/** Rounds to ten seconds, because the app counts whole seconds. */
const describe = ({ subtype, start, end }: Offense) =>
  `${subtype} ${[start, end].map(time => new Date(1e4 * Math.round(time / 1e4)).toISOString())}`
