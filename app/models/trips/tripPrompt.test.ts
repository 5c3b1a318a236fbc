/*
 * Checks which task the driver is offered at a step, how the status title reads at the last stop,
 * and how report forms are listed and searched. The first and last tests put their own tasks into
 * one shared simulated trip, while the second needs a trip that has already arrived.
 */
import { createTripAfter } from 'simulation/testing/tripDoings'
import { expect, test } from 'vitest'
import { listIssueTasks, searchTasks } from './issueTasks'
import { TripWorkflowTask } from './TripWorkflowTask'
import { findTaskToOffer } from './tripPrompt'
import { getTripTaskStatusDescription } from './tripStatus'

const trip = createTripAfter('START TRIP')
const [step] = trip.progress!.steps

// One letter a task, in capitals if it is required.
test.each([
  ['aB', '', '', 'a'],
  ['aB', 'a', '', 'a'],
  ['abC', 'a', 'b', 'C'],
  ['abC', '', 'b', 'a'],
  ['aBc', 'a', 'B', 'c'],
  ['ABc', '', 'c', 'A'],
  ['a', 'a', 'a', undefined],
])(
  'of %s, with "%s" offered and "%s" done, the driver is offered %s',
  (all, offered, done, next) => {
    const [taskIds, offeredIds, doneIds] = [all, offered, done].map(ids => [...ids])
    // Capitals come before 'a' in character order, so 'B' makes a required task and 'b' an
    // optional one.
    const tasks = taskIds.map(id => new TripWorkflowTask({ id, required: id < 'a' }))
    const completedTaskIds = new Set(doneIds)
    // Every open task counts as ready, so dependencies play no part in these cases.
    const readyTaskIds = taskIds.filter(id => !completedTaskIds.has(id))
    const stop = { ...step, taskIds, readyTaskIds, completedTaskIds }
    // With nothing done in 'aB', the optional 'a' is offered again; in 'abC' with 'b' done, the
    // offer moves past 'a' to 'C'.
    const task = findTaskToOffer(stop, trip.config.clone({ tasks }), new Set(offeredIds))
    expect(task?.id).toBe(next)
  },
)

test('a last stop at which nothing is left to do is the end of the trip', () => {
  const atStop = createTripAfter('ARRIVED at wp-2')
  const { progress } = atStop
  // Only `nextTaskId` differs from `atStop`, so it alone accounts for the different titles below.
  const steps = progress!.steps.map(step => ({ ...step, nextTaskId: null }))
  const idle = atStop.clone({ progress: { ...progress!, steps } })
  const describe = (trip: typeof idle, taskId: string | null) =>
    getTripTaskStatusDescription(trip, true, taskId).title
  expect(describe(idle, null)).toBe('End of Trip')
  expect(describe(idle, 'accident')).toBe('At Dropoff')
  expect(describe(atStop, null)).toBe('At Dropoff')
})

test('forms for reports are sorted and searched by their titles', () => {
  const issues = ['b', 'A', 'a', 'Damage report', null].map(
    title => new TripWorkflowTask({ id: `${title}`, title, displayCategory: 'issue' }),
  )
  // No task has the ID 'gone', so the list has to leave it out.
  const issueTaskIds = [...issues.map(({ id }) => id), 'gone']
  const config = trip.config.clone({ tasks: issues })
  const tasks = listIssueTasks(
    trip.clone({ config, progress: { ...trip.progress!, issueTaskIds } }),
  )
  const search = (pattern: string) => searchTasks(tasks, pattern).map(({ title }) => title)
  // A blank pattern keeps all tasks: the null title first, then capitals before small letters.
  expect(search('  ')).toEqual([null, 'A', 'Damage report', 'a', 'b'])
  // Letters may have gaps between them: d, m and g occur in that order in "Damage".
  expect(search(' dmg')).toEqual(['Damage report'])
  expect(search('damage reports')).toEqual([])
})
