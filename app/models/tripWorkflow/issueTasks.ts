import { compareTexts } from 'app/core/compareTexts'
import { fuzzyMatch } from 'app/core/fuzzyMatch'
import type { TripWorkflow } from './TripWorkflow'
import type { TripWorkflowTask } from './TripWorkflowTask'

/** What the driver can report at any time, by title. */
export const listIssueTasks = ({ config, progress }: TripWorkflow): readonly TripWorkflowTask[] =>
  (progress?.issueTaskIds ?? [])
    .flatMap(id => config.findTask(id) ?? [])
    .sort((a, b) => compareTexts(a.title, b.title))

/** All of them for an empty pattern. */
export function searchTasks(tasks: readonly TripWorkflowTask[], pattern: string) {
  const wanted = pattern.trim()
  return wanted ? tasks.filter(({ title }) => fuzzyMatch(wanted, title ?? '')) : tasks
}
