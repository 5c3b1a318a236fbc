import { assert } from 'app/core/assert'
import type { FormValues } from 'app/core/forms'
import type { TaskOrigin } from '../tripWorkflow/currentStep'
import type { TripWorkflowDVIR, TripWorkflowTripConfig } from '../tripWorkflow/TripWorkflowTask'
import type { TripWorkflowWaypoint } from '../tripWorkflow/TripWorkflowWaypoint'
import type { DocumentScheme } from './DocumentScheme'
import { type FormPage, formToUI } from './formToUI'
import { listFields } from './shownFields'
import type { TripWorkflowForm } from './TripWorkflowForm'

/** What the driver is filling in or viewing: a document of the carrier, or a task of a trip. */
export interface ActiveForm {
  /** Null for a task with screens of its own. */
  readonly form: TripWorkflowForm | null
  readonly pages: readonly FormPage[]
  /** From 1. */
  readonly currentPage: number
  readonly formName: string | null
  readonly title: string | null
  readonly icon: string | null
  /** The initial values of the fields. */
  readonly initialValues: FormValues
  /** The fields whose initial value is valid, so that the template can hide or lock them. */
  readonly validFields: ReadonlySet<string>
  /** Null for a stored document that the driver is only viewing. */
  readonly initializationTime: Temporal.Instant | null
  readonly requiresLocation: boolean
  readonly requiresVehicle: boolean
  /** The position and the truck that the form requires, as known when the driver opened it. */
  readonly initialRequiredFieldValues: RequiredFieldValues
  /** What the driver had entered when the screen closed. The next screen continues with it. */
  readonly answers?: FormAnswers

  /** For a document. */
  readonly scheme?: DocumentScheme
  /** For a stored document, the fields whose photos the phone hasn't downloaded yet. */
  readonly awaitedPhotos?: ReadonlySet<string>
  /** For a trip's task. */
  readonly taskTitle?: string | null
  readonly origin?: TaskOrigin
  /** The stop at which the driver does the task, if the task belongs to a stop. */
  readonly waypoint?: TripWorkflowWaypoint | null
  /** For a trip's inspection. */
  readonly dvir?: TripWorkflowDVIR
  /** For a trip's configuration. */
  readonly tripConfig?: TripWorkflowTripConfig
}

/** The contents of a form. */
export interface FormAnswers {
  readonly values: FormValues
  /** The initial values of the fields, including values that were copied from other fields. */
  readonly initialValues: FormValues
  /** When the driver last left each page, from the first on. */
  readonly leftAt: readonly Temporal.Instant[]
}

/** Where a form was filled in, and on which truck. */
export interface RequiredFieldValues {
  readonly latitude?: number
  readonly longitude?: number
  readonly loggerRemoteId?: string | null
  readonly vehicleRemoteId?: string | null
  readonly vehicleOdometer?: number | null
  readonly vehicleId?: number | null
  readonly loggerId?: number | null
}

/** The answers to a form as it was submitted. */
export interface FormSubmission {
  readonly name: string | null
  readonly responses: Readonly<Record<string, SubmittedResponse>>
}

export interface SubmittedResponse {
  readonly type: string
  readonly value: unknown
  readonly defaultValue: unknown
  readonly timestamp: Temporal.Instant | null
  readonly pristine: boolean
}

/** Creates an answer that doesn't come from a form's field. */
export const createResponse = (
  type: string,
  value: unknown,
  defaultValue: unknown = null,
  timestamp = Temporal.Now.instant(),
): SubmittedResponse => ({ type, value, defaultValue, timestamp, pristine: value === defaultValue })

/** Opens a form on its first page. Throws if it has no pages. */
export function openForm(
  form: TripWorkflowForm,
  initialValues: FormValues,
  more: Partial<ActiveForm> = {},
): ActiveForm {
  const pages = formToUI(form)
  return {
    form,
    pages,
    currentPage: 1,
    formName: form.name,
    title: form.template!.attributes.title,
    icon: form.template!.attributes.icon,
    initialValues,
    validFields: findValidFields(form, pages, initialValues),
    initializationTime: null,
    requiresLocation: false,
    requiresVehicle: false,
    initialRequiredFieldValues: {},
    ...more,
  }
}

function findValidFields(form: TripWorkflowForm, pages: readonly FormPage[], values: FormValues) {
  const fields = new Map(pages.flatMap(({ elements }) => listFields(elements)))
  // A switch that the driver hasn't touched is off.
  const answers = Object.entries(values).map(([name, value]) => [
    name,
    value ?? (fields.get(name) === 'Switch' ? false : null),
  ])
  const { errors } = form.validateResponses(Object.fromEntries(answers))
  return new Set(Object.keys(values).filter(name => !errors[name]))
}

/** Turns to a page, or throws if it doesn't exist. The error message calls the form `kind`. */
export function turnToPage(form: ActiveForm, page: number, kind: string): ActiveForm {
  const { length } = form.pages
  assert(
    page >= 1 && page <= length,
    `${kind} current page ${page} is out of valid range of [1, ${length}].`,
  )
  return { ...form, currentPage: page }
}
