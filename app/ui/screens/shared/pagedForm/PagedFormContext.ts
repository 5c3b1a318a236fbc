import type { FormValues } from 'app/core/forms'
import type { FormElement } from 'app/models/forms/TripWorkflowForm'
import type { FieldHandle } from 'app/ui/forms/fields'
import { createContext } from 'react'
import type { View } from 'react-native'

export interface PagedFormValue {
  /** True if the answers are read-only. */
  forReview: boolean
  /** The fields that the template may hide or lock. */
  validFields: ReadonlySet<string>
  /** The fields whose photos haven't been downloaded yet. */
  awaitedPhotos?: ReadonlySet<string>
  requiredFields: ReadonlySet<string>
  fieldTypes: ReadonlyMap<string, string>
  /** The text fields of the page, in order. */
  textInputs: readonly FormElement[]
  /** The text fields that can be filled in now. */
  handles: Map<FormElement, FieldHandle>
  /** Fields of the page that start with another field's value, mapped to the name of that field. */
  defaultSources: ReadonlyMap<string, string>
  /** The fields that are visible now. */
  views: Map<string, View>
  /** Called with each answer. Text only counts when the driver leaves its field. */
  onFieldValueChange(name: string, value: unknown): void
  /** Called with the previous value when the driver enters a text field, then with null. */
  onTyping(values: FormValues | null): void
  /** Opens the vehicle search. */
  onVehicle?: () => unknown
  /** The field for which the vehicle search was opened. */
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

/** The previous value of the text field that the driver is typing in. */
export const TypingContext = createContext<FormValues | null>(null)
