/*
 * Runs a list of issue tasks through the title search, to pin down the sort order and which
 * patterns match.
 */
import { createTripAfter } from 'simulation/testing/driverActions'
import { expect, test } from 'vitest'
import { listIssueTasks, searchTasks } from './issueTasks'
import { TripWorkflowTask } from './TripWorkflowTask'

test('forms for reports are sorted and searched by their titles', () => {
  const trip = createTripAfter('START TRIP')
  const issues = ['b', 'A', 'a', 'Damage report', null].map(
    title => new TripWorkflowTask({ id: `${title}`, title, displayCategory: 'issue' }),
  )
  // No task in the plan has the id 'gone', so the list has to skip it instead of failing.
  const issueTaskIds = [...issues.map(({ id }) => id), 'gone']
  const config = trip.config.clone({ tasks: issues })
  const tasks = listIssueTasks(
    trip.clone({ config, progress: { ...trip.progress!, issueTaskIds } }),
  )
  const search = (pattern: string) => searchTasks(tasks, pattern).map(({ title }) => title)
  // A blank pattern returns the whole list, with the untitled task first and capitals before small
  // letters.
  expect(search('  ')).toEqual([null, 'A', 'Damage report', 'a', 'b'])
  expect(search(' dmg')).toEqual(['Damage report'])
  expect(search('damage reports')).toEqual([])
})
