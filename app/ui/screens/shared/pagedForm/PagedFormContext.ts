import type { FormValues } from 'app/core/forms'
import type { FormElement } from 'app/models/forms/TripWorkflowForm'
import type { FieldHandle } from 'app/ui/forms/fields'
import { createContext } from 'react'
import type { View } from 'react-native'

export interface PagedFormValue {
  /** The answers are only looked at. */
  forReview: boolean
  /** The fields that the template may hide or lock. */
  validFields: ReadonlySet<string>
  /** The fields whose photos are still on their way to the phone. */
  awaitedPhotos?: ReadonlySet<string>
  requiredFields: ReadonlySet<string>
  fieldTypes: ReadonlyMap<string, string>
  /** The text fields of the page, in their order. */
  textInputs: readonly FormElement[]
  /** Those of them that can be filled in now. */
  handles: Map<FormElement, FieldHandle>
  /** The fields of the page that begin with what another one holds, with the name of that one. */
  defaultSources: ReadonlyMap<string, string>
  /** The fields that can be seen now. */
  views: Map<string, View>
  /** Called with each answer; a text counts when the driver leaves its field. */
  onFieldValueChange(name: string, value: unknown): void
  /** Called with what a text field held when the driver entered it, and without when it is left. */
  onTyping(values: FormValues | null): void
  /** Opens the vehicle search. */
  onVehicle?: () => unknown
  /** The field for which it was opened. */
  searchingField: { current: string | null }
}

/** What the controls of a page share. It stays the same while the driver fills them in. */
export const PagedFormContext = createContext<PagedFormValue>({
  forReview: false,
  validFields: new Set(),
  requiredFields: new Set(),
  fieldTypes: new Map(),
  textInputs: [],
  defaultSources: new Map(),
  handles: new Map(),
  views: new Map(),
  onFieldValueChange: () => {},
  onTyping: () => {},
  searchingField: { current: null },
})

/** What the text field at which the driver is at work held before. */
export const TypingContext = createContext<FormValues | null>(null)
