/*
 * Checks findTaskToOffer with small stops written as strings of letters, such as 'aBc'.
 */
import { createTripAfter } from 'simulation/testing/driverActions'
import { expect, test } from 'vitest'
import { TripWorkflowTask } from './TripWorkflowTask'
import { findTaskToOffer } from './tripPrompt'

const trip = createTripAfter('START TRIP')
const [step] = trip.progress!.steps

// Each letter is a task. Capital letters are required tasks.
test.each([
  ['aB', '', '', 'a'],
  ['aB', 'a', '', 'a'],
  ['abC', 'a', 'b', 'C'],
  ['abC', '', 'b', 'a'],
  ['aBc', 'a', 'B', 'c'],
  ['ABc', '', 'c', 'A'],
  ['ABc', 'A', 'c', 'A'],
  ['a', 'a', 'a', undefined],
])(
  'of the tasks %s, with "%s" offered before and "%s" done, the driver is offered %s',
  (all, offered, done, next) => {
    const [taskIds, offeredIds, doneIds] = [all, offered, done].map(ids => [...ids])
    // Capital letters sort before small ones, so 'B' < 'a' is true and makes a task required,
    // while 'a' < 'a' is false.
    const tasks = taskIds.map(id => new TripWorkflowTask({ id, required: id < 'a' }))
    const completedTaskIds = new Set(doneIds)
    // Each undone task counts as ready, so the order that afterTaskIds would impose plays no part
    // here.
    const readyTaskIds = taskIds.filter(id => !completedTaskIds.has(id))
    const stop = { ...step, taskIds, readyTaskIds, completedTaskIds }
    const task = findTaskToOffer(stop, trip.config.clone({ tasks }), new Set(offeredIds))
    expect(task?.id).toBe(next)
  },
)
