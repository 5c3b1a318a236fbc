import { compareTexts } from 'app/core/compareTexts'
import { fuzzyMatch } from 'app/core/fuzzyMatch'
import type { TripWorkflow } from './TripWorkflow'
import type { TripWorkflowTask } from './TripWorkflowTask'

/** Returns the reports that the driver can submit at any time, sorted by title. */
export const listIssueTasks = ({ config, progress }: TripWorkflow): readonly TripWorkflowTask[] =>
  (progress?.issueTaskIds ?? [])
    .flatMap(id => config.findTask(id) ?? [])
    .sort((a, b) => compareTexts(a.title, b.title))

/** Returns the tasks with a matching title, or all tasks if the pattern is empty. */
export function searchTasks(tasks: readonly TripWorkflowTask[], pattern: string) {
  const wanted = pattern.trim()
  return wanted ? tasks.filter(({ title }) => fuzzyMatch(wanted, title ?? '')) : tasks
}
