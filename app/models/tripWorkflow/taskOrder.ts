/*
 * Sorts tasks by crossing off, for each one, the tasks that it still waits for. A task becomes
 * free when its set is empty.
 */
import { assert } from 'app/core/assert'
import type { TripWorkflowTask } from './TripWorkflowTask'

/** Returns tasks without any dependencies first, then each task after those that it waits for. */
export function orderTasksByDependencies(tasks: readonly TripWorkflowTask[]): TripWorkflowTask[] {
  const byId = new Map(tasks.map(task => [task.id, task]))
  const followers = new Map<string, TripWorkflowTask[]>()
  const awaited = new Map<string, Set<string>>()
  for (const task of tasks) {
    // A dependency on a task outside the list is ignored, as it could never be crossed off.
    const ids = new Set(task.afterTaskIds.filter(id => byId.has(id)))
    if (ids.size > 0) awaited.set(task.id, ids)
    for (const id of ids) followers.set(id, [...(followers.get(id) ?? []), task])
  }

  const ordered = tasks.filter(({ id }) => !followers.has(id) && !awaited.has(id))
  let next = [...followers.keys()].filter(id => !awaited.has(id)).map(id => byId.get(id)!)
  while (next.length > 0) {
    const [task, ...others] = next
    ordered.push(task)
    const freed = (followers.get(task.id) ?? []).filter(({ id }) => {
      awaited.get(id)!.delete(task.id)
      return awaited.get(id)!.size === 0
    })
    // Freed tasks go first, so a chain is finished before another begins: with B after A and D
    // after C, the result is ABCD and not ACBD.
    next = [...freed, ...others]
  }
  assert(ordered.length === tasks.length, 'Possible cycle in graph')
  return ordered
}
