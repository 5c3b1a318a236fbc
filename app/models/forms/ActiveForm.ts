import { assert } from 'app/core/assert'
import type { FormValues } from 'app/core/forms'
import type { TripWorkflowDVIR, TripWorkflowTripConfig } from '../trips/TripWorkflowTask'
import type { DocumentScheme } from './DocumentScheme'
import { type FormPage, getFormPages } from './formPages'
import type { TripWorkflowForm } from './TripWorkflowForm'

/** What the driver is filling in or looks at: a document of the carrier, or a task of a trip. */
export interface ActiveForm {
  /** None for a task with screens of its own. */
  readonly form: TripWorkflowForm | null
  readonly pages: readonly FormPage[]
  /** From 1. */
  readonly currentPage: number
  readonly formName: string | null
  readonly title: string | null
  readonly icon: string | null
  /** With what the fields begin. */
  readonly initialValues: FormValues
  /** None for a stored document that is looked at. */
  readonly initializationTime: Temporal.Instant | null
  readonly requiresLocation: boolean
  readonly requiresVehicle: boolean
  /** What was known at the start of what the form requires. */
  readonly initialRequiredFieldValues: RequiredFieldValues

  /** Of a document. */
  readonly scheme?: DocumentScheme
  /** Of a trip's task. */
  readonly taskTitle?: string | null
  /** Of a trip's inspection. */
  readonly dvir?: TripWorkflowDVIR
  /** Of a trip's configuration. */
  readonly tripConfig?: TripWorkflowTripConfig
}

/** Where a form was filled in, and on which truck. */
export interface RequiredFieldValues {
  readonly latitude?: number
  readonly longitude?: number
  readonly loggerRemoteId?: string | null
  readonly vehicleRemoteId?: string | null
  readonly vehicleOdometer?: number | null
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

/** Opens a form at its first page, or fails when it has no page to show. */
export function openForm(form: TripWorkflowForm, more: Partial<ActiveForm>): ActiveForm {
  const pages = getFormPages(form)
  return {
    form,
    pages,
    currentPage: 1,
    formName: form.name,
    title: form.template!.attributes.title,
    icon: form.template!.attributes.icon,
    initialValues: {},
    initializationTime: null,
    requiresLocation: false,
    requiresVehicle: false,
    initialRequiredFieldValues: {},
    ...more,
  }
}

/** `kind` is what the message of a refusal calls the form. */
export function turnToPage(form: ActiveForm, page: number, kind: string): ActiveForm {
  const { length } = form.pages
  assert(
    page >= 1 && page <= length,
    `${kind} current page ${page} is out of valid range of [1, ${length}].`,
  )
  return { ...form, currentPage: page }
}
