import { actionType } from 'app/core/store'
import type { ActiveForm } from 'app/models/forms/ActiveForm'

export const TASK_STARTED = actionType<{ taskId: string | null; activeForm: ActiveForm | null }>(
  'tripWorkflow/TASK_STARTED',
)
export const TASK_ENDED = actionType<{ taskId: string | null }>('tripWorkflow/TASK_ENDED')
export const SET_TASK_FORM_CURRENT_PAGE = actionType<{ currentPage: number }>(
  'tripWorkflow/SET_TASK_FORM_CURRENT_PAGE',
)
