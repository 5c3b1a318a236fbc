/*
 * Measures work on one open trip with a long plan: filing reports, merging many events, computing
 * the progress and loading the trip again. The steps share the trip, so their order matters: the
 * later figures include the events that the earlier steps added. The plan repeats a single stop of
 * a test config, and the trip screen's bench uses it too.
 */
import { TripWorkflowEvent } from 'app/models/ModelRegistry'
import {
  TripWorkflowRoute,
  TripWorkflowRoutePlan,
} from 'app/models/tripWorkflow/TripWorkflowConfig'
import { updateWorkflowProgress } from 'app/models/tripWorkflow/tripProgress'
import { testTripWorkflowConfigs } from 'simulation/testForms'
import { openTrip } from 'simulation/testing/openTrip'
import { median, time } from './measure'

const stopCount = 30
const eventCount = 3000
const rounds = 50
const filed = { type: 'TASK_COMPLETED', taskId: 'accident' }

/** Measures filing a report on a trip with a long plan, at the start and after many events. */
export async function bench(report: (line: string) => void) {
  const trip = await openTrip({ config: createLongPlan() })
  // Files 50 reports, each under a new random id, and returns the median. The reports stay in the
  // trip, so a second call starts with more events.
  async function measure() {
    const times: number[] = []
    for (let round = 0; round < rounds; round++)
      times.push(await time(() => trip.record(crypto.randomUUID(), filed)))
    return median(times).toFixed(2)
  }
  // Taken before `measure` runs, as its reports add to the trip.
  const size = JSON.stringify([...trip.getTrip().state!.events.values()]).length / 1000
  report(`a report, plan of ${stopCount} stops and ${size.toFixed(0)} kB: ${await measure()} ms`)

  const events = createEvents()
  const merging = await time(() => trip.merge(events.at(-1)!.hash, events))
  report(`${eventCount} events from the back-end: ${merging.toFixed(0)} ms`)
  report(`a report after them: ${await measure()} ms`)
  const progress = await time(async () => updateWorkflowProgress(trip.getTrip()))
  report(`progress after them: ${progress.toFixed(2)} ms`)
  report(`loading the trip: ${(await time(trip.reload)).toFixed(0)} ms`)
  await trip.db.close()
}

export function createLongPlan() {
  const { Config1 } = testTripWorkflowConfigs
  const [waypoint] = Config1.waypoints
  // Only tasks at the first waypoint are repeated; those without a waypoint are kept once and the
  // rest are dropped. The ids in `afterTaskIds` get the same suffix as the task, so at stop 3 a
  // task `b` after `a` becomes `b-3` after `a-3`. This works only if `a` is a task of that
  // waypoint as well.
  const tasks = Config1.tasks.filter(task => task.atWaypointIds.includes(waypoint.id))
  // The routes and the waypoints share these ids, which is how `toWaypointId` finds its stop.
  const ids = Array.from({ length: stopCount }, (_, index) => `${index}`)
  return Config1.clone({
    routePlan: new TripWorkflowRoutePlan({
      routes: ids.map(id => new TripWorkflowRoute({ id, toWaypointId: id })),
    }),
    waypoints: ids.map(id => waypoint.clone({ id })),
    tasks: [
      ...Config1.tasks.filter(task => task.atWaypointIds.length === 0),
      ...ids.flatMap(stop =>
        tasks.map(({ id, ...task }) =>
          Config1.findTask(id)!.clone({
            id: `${id}-${stop}`,
            atWaypointIds: [stop],
            afterTaskIds: task.afterTaskIds.map(after => `${after}-${stop}`),
          }),
        ),
      ),
    ],
  })
}

/**
 * Builds a chain in which each event names the one before: `R0` follows `E1`, `R1` follows `R0`,
 * up to `R2999`. All have the same time, so only `parentHash` tells their order.
 */
function createEvents() {
  const createdAt = Temporal.Now.instant()
  return Array.from(
    { length: eventCount },
    (_, index) =>
      new TripWorkflowEvent({
        ...filed,
        hash: `R${index}`,
        parentHash: index === 0 ? 'E1' : `R${index - 1}`,
        configVersion: 1,
        createdBy: 'driver-2',
        createdAt,
      }),
  )
}
