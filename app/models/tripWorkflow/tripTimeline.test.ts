/*
 * Plays trips up to a named action and compares the list that the driver would see. `draw` turns
 * each shown step into one string, so most tests cover listSteps, listTasks and chooseDriveControl
 * together. The last table calls chooseDriveControl directly, because `draw` never puts the driver
 * near a stop.
 */
import { continueTrip, createTripAfter, type driverActions } from 'simulation/testing/driverActions'
import { accept, revisePlan } from 'simulation/testing/tripPlans'
import { expect, test } from 'vitest'
import type { TripWorkflow } from './TripWorkflow'
import { chooseDriveControl, listSteps, listTasks } from './tripTimeline'

/**
 * Used by `draw`. The last test has a parameter of the same name that hides it.
 */
const isMapUsable = true

/** Describes each step by its tasks, or by the button of its drive. ">" marks the next task. */
function draw(trip: TripWorkflow, { isPending = false, showsPast = false } = {}) {
  return listSteps(trip, { isPending, showsPast }).map(shown => {
    const { step, phase } = shown
    if (step.type === 'drive') {
      // A drive that isn't ready has no button, so its phase is drawn instead, such as 'ahead'.
      return chooseDriveControl({ ...shown, step }, { isNear: false, isMapUsable }) ?? phase
    }
    return listTasks(trip, shown, { showsCompleted: showsPast, activeTaskId: null })
      .map(({ title, isCompleted, isHighlighted, buttonText }) =>
        [isHighlighted && '>', title, isCompleted && 'done', buttonText && `[${buttonText}]`]
          .filter(Boolean)
          .join(' '),
      )
      .join(', ')
  })
}

/**
 * The tasks as drawn while none of them is done, ready or next.
 */
const pickup = 'Finished Loading, Departed'
const preTrip = 'Trip Configuration, Vehicle Inspection Report'

test('a waiting trip is shown with all its steps, and can only be started', () => {
  const trip = createTripAfter('START TRIP')
  // The trip has already started, so its first step has ready tasks. Emptying them leaves Start
  // Trip as the only line with a button, because that line depends on isPending alone.
  const waiting = trip.clone({
    progress: {
      ...trip.progress!,
      steps: trip.progress!.steps.map(s => ({ ...s, readyTaskIds: [] })),
    },
  })
  expect(draw(waiting, { isPending: true })).toEqual([
    `> Start Trip [START TRIP], ${preTrip}`,
    'ahead',
    pickup,
    'ahead',
    'Empty, End Trip',
  ])
})

// Passed steps are cut off, so each list begins with the active step. End Trip gets its button
// only when the required tasks of the last step are done: not after 'ARRIVED at wp-2', but after
// 'Empty'.
test.each([
  ['Inspection', ['START DRIVING', pickup, 'ahead', 'Empty, End Trip']],
  ['START DRIVING to wp-1', ['ARRIVED', pickup, 'ahead', 'Empty, End Trip']],
  ['Finished Loading', ['> Departed [START]', 'ahead', 'Empty, End Trip']],
  ['ARRIVED at wp-2', ['> Empty [START], End Trip']],
  ['Empty', ['> End Trip [END TRIP]']],
] as const)(
  'after "%s", the current and later steps of the trip are shown',
  (last: keyof typeof driverActions, steps) => {
    expect(draw(createTripAfter(last))).toEqual(steps)
  },
)

test('a trip without stops can be ended in its first step, but only after its start', () => {
  // Leaves the pre-trip step as the only one. It is then both first and last, and isPending
  // decides whether it shows the start or the end of the trip.
  const withoutStops = revisePlan({ routePlan: null, waypoints: [] })
  const trip = continueTrip(createTripAfter('Inspection'), accept(withoutStops))
  expect(draw(trip)).toEqual(['> End Trip [END TRIP]'])
  expect(draw(trip, { isPending: true })).toEqual(['> Start Trip [START TRIP]'])
})

test('completed tasks are shown at the step where they were done', () => {
  // 'Start Trip done' doesn't come from a task event. listTasks adds it to the first step of a
  // trip that has started.
  expect(draw(createTripAfter('Finished Loading'), { showsPast: true })).toEqual([
    'Start Trip done, Trip Configuration done, Vehicle Inspection Report done',
    'past',
    'Finished Loading done, > Departed [START]',
    'ahead',
    'Empty, End Trip',
  ])
})

// The order of the checks matters: a drive that has begun gives 'ARRIVED' even near the stop, and
// being near counts before the map does.
test.each([
  ['Inspection', true, true, 'COMPLETE DRIVE'],
  ['Inspection', true, false, 'COMPLETE DRIVE'],
  ['Inspection', false, false, 'ARRIVED'],
  ['START DRIVING to wp-1', true, true, 'ARRIVED'],
] as const)(
  'after "%s", the drive has the right button (near the stop: %s, with a map: %s)',
  (last, isNear, isMapUsable, control) => {
    // Without past steps, the first entry is the active step, which is a drive after both of these
    // actions.
    const drive = listSteps(createTripAfter(last), { isPending: false, showsPast: false })[0]
    const { step } = drive
    if (step.type !== 'drive') throw new Error('no drive')
    expect(chooseDriveControl({ ...drive, step }, { isNear, isMapUsable })).toBe(control)
  },
)
