/*
 * Plays the office's part by making one random change per call: a new trip, a new plan, a
 * cancellation, an early end or another driver. The random generator makes all choices, so the
 * same seed and the same trips lead to the same change. Default trips and trips that are over are
 * left alone.
 */
import { TripWorkflowConfig } from 'app/models/ModelRegistry'
import { Model } from 'app/models/RecordBase'
import { TripWorkflowRoutePlan } from 'app/models/tripWorkflow/TripWorkflowConfig'
import { TripWorkflowStatus } from 'app/models/tripWorkflow/tripWorkflowConstants'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { planFuelStop } from 'simulation/backend/planFuelStop'
import type { TripRow } from 'simulation/backend/tables'
import { testTripWorkflowConfigs } from 'simulation/testForms'
import type { Random } from 'simulation/testing/random'
import { withTaskAfter } from 'simulation/testing/tripPlans'

const { Active, Canceled, Completed } = TripWorkflowStatus

export const isOver = ({ status }: TripRow) => status === Canceled || status === Completed

/** Does one thing with the trips of these drivers, as the office would. Returns a description. */
export async function workInOffice(
  { db, office }: BackendServer,
  emails: readonly string[],
  random: Random,
) {
  const trips = db.trips.filter(trip => !trip.is_default && !isOver(trip))
  const dice = random.number(0, 9)
  // Without an open trip there is nothing to change, so a new one is sent whatever the dice say.
  if (trips.length === 0 || dice < 2) {
    // Two of three picks include both drivers. The slice leaves only the first, so
    // `codriver_email` is undefined.
    const [driver_email, codriver_email] = random.pick([emails, emails, emails.slice(0, 1)])
    const payload = random.pick([undefined, ...faulty])
    const { id } = await office.dispatchTrip({ driver_email, codriver_email, payload })
    return `sends the trip ${id}`
  }
  const trip = random.pick(trips)
  const { id, active_config, requested_config } = trip
  if (dice < 7) {
    // A plan that is still requested comes before the active one, so that changes build on each
    // other.
    const { version, payload } = (requested_config ?? active_config)!
    const plan = TripWorkflowConfig.fromBackend({ version, payload: payload as object })
    await office.changeTrip({ id, payload: changePlan(plan, random) })
    return `plans the trip ${id} anew`
  }
  if (dice < 8) {
    await office.cancelTrip({ id })
    return `cancels the trip ${id}`
  }
  // An 8 ends only an active trip. For other trips it falls through, and they change drivers as
  // with a 9.
  if (dice < 9 && trip.status === Active) {
    db.trips.save({ ...trip, status: Completed })
    return `ends the trip ${id}`
  }
  const ids = db.drivers.all().map(driver => driver.id)
  const driver_ids = [random.pick(ids)]
  // The one new driver replaces the whole list and may be any driver in the database, so both
  // earlier drivers can lose the trip.
  db.trips.save({ ...trip, driver_ids })
  return `gives the trip ${id} to ${driver_ids}`
}

const { Config1 } = testTripWorkflowConfigs
const faulty = [
  // The second task still refers to the missing first one.
  Config1.clone({ tasks: Config1.tasks.slice(1) }),
  Config1.clone({ waypoints: [] }),
  withTaskAfter('task-4', 'task-5'),
  withTaskAfter('task-7', 'task-10'),
].map(Model.serialize)

function changePlan(plan: TripWorkflowConfig, random: Random): object {
  const { routePlan, tasks, version } = plan
  const routes = routePlan!.routes
  const task = random.pick(tasks)
  const others = tasks.filter(other => other !== task)
  // Each of the eight entries is equally likely, so a task is removed in two of eight cases. A
  // replaced task also moves to the end of the list, and null stands for a fuel stop.
  const changed = random.pick([
    plan.clone({ tasks: others }),
    plan.clone({ tasks: others }),
    plan.clone({ tasks: [...tasks, task.clone({ id: `${task.id}+` })] }),
    plan.clone({ tasks: [...others, task.clone({ required: !task.required })] }),
    // A later version of the app may know this type of task.
    plan.clone({ tasks: [...others, task.clone({ required: true, type: 'stamp' })] }),
    plan.clone({ routePlan: new TripWorkflowRoutePlan({ routes: routes.slice(0, 1) }) }),
    plan.clone({ routePlan: new TripWorkflowRoutePlan({ routes: routes.toReversed() }) }),
    null,
  ])
  return changed
    ? Model.serialize(changed)
    : planFuelStop({ version, payload: Model.serialize(plan) })
}
