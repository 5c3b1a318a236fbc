/*
 * Sums up the task tree of a test file as a number of passed tests, a list of failures and a list
 * of needs. The walk starts at the file and goes down through the groups, collecting their names
 * on the way. For each task, findNeed looks for signs in the error texts that the environment
 * lacks something.
 */
import type { RunnerTask, TestError } from 'vitest'

interface Failure {
  /** The name of the test, preceded by the names of its groups. */
  name: string
  message: string
  stack?: string
  diff?: string
}

export interface Results {
  passed: number
  failures: Failure[]
  /** What the skipped tests would have needed. */
  needs: string[]
}

export function readResults(file: RunnerTask): Results {
  const results: Results = { passed: 0, failures: [], needs: [] }
  const read = (task: RunnerTask, groups: string[]) => {
    const [error] = task.result?.errors ?? []
    // One error that shows a need is enough, even if it isn't the first. The task then doesn't
    // count as a failure.
    const need = task.result?.errors?.map(findNeed).find(Boolean)
    const names = task === file ? [] : [...groups, task.name]
    if (need) results.needs.push(need)
    else if (error) {
      const { message, stack, diff } = error
      results.failures.push({ name: names.join(' > ') || '(the file)', message, stack, diff })
    } else if (task.type === 'test' && task.result?.state === 'pass') results.passed++
    // Inner tasks are read even if their group has an error of its own.
    if ('tasks' in task) for (const inner of task.tasks) read(inner, names)
  }
  read(file, [])
  return results
}

function findNeed({ message, diff = '' }: TestError) {
  if (message.startsWith("Property 'await'")) return 'a top-level await'
  if (diff.includes('bundle.js')) return 'file names in stacks'
  // For example, "needs a socket" gives "a socket", and other messages give undefined.
  return /^needs (.*)/.exec(message)?.[1]
}
