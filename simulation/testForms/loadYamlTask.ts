import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { FormConfig } from 'app/models/forms/TripWorkflowForm'
import type { AsyncAction } from 'app/types'
import { parseDocument } from 'yaml'
import { loadDummyForm } from './loadDummyForm'

const logger = getLogger('app.ui.screens.debug.WorkflowNav')

interface YamlTask {
  type?: unknown
  properties?: FormConfig | null
  /** The ID with which a document is started. */
  document_type?: unknown
}

/** Opens the form that a text describes. Returns its kind, or null after logging what is wrong. */
export const loadYamlTask =
  (text: string): AsyncAction<'form' | 'document' | null> =>
  async ({ dispatch }) => {
    const task = readYaml(text)
    if (!task) return null
    const { type, properties, document_type: id = null } = task
    if ((type !== 'form' && type !== 'document') || !properties) {
      logger.debug('Task is not a form type or document type or does not have a form template.')
      return null
    }
    const isTask = type === 'form'
    try {
      await dispatch(loadDummyForm(isTask || id === null ? null : String(id), properties, isTask))
      return type
    } catch (error) {
      logger.debug(`loadYamlTask task loading error: ${toError(error).message}`)
      return null
    }
  }

/** Accepts plain data only. Values that request a type of their own are errors. */
function readYaml(text: string): YamlTask | null {
  try {
    const document = parseDocument(text, { schema: 'core', resolveKnownTags: false })
    const [fault] = [...document.errors, ...document.warnings]
    if (fault) throw fault
    return document.toJS()
  } catch (error) {
    logger.debug(`loadYamlTask yaml parsing error: ${toError(error).message}`)
    return null
  }
}
