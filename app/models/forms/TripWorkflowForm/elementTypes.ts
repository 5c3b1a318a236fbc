/*
 * Defines which elements a form's template may use, which attributes each one takes and how their
 * text becomes a value. The table pairs each attribute with one of the small reader functions, and
 * `satisfies` checks its shape while `as const` keeps the exact names and readers for types
 * derived from it.
 */
import { readFlag, readNumber } from './coerce'

/**
 * `Switch` and `Checkbox` list this reader in shorthand, which also names their attribute `text`.
 * Renaming the constant there would rename the attribute.
 */
const text = (value: string) => value
/**
 * Reads leading digits and ignores what follows, so "12px" gives 12; "abc" gives null.
 */
const number = (value: string) => readNumber(value)
/**
 * Drops the fraction: "2.9" gives 2.
 */
const integer = (value: string) => readNumber(value, Math.trunc)
/**
 * Accepts words such as "Yes" or "off" in upper or lower case. Other text gives null, which keeps
 * it distinct from false.
 */
const flag = (value: string) => readFlag(value)

/**
 * Spread into the elements that take an answer, except `PhotoScanner`, which therefore accepts
 * neither attribute.
 */
const field = { displayMode: text, defaultValueFromField: text }

/**
 * The elements of a form and how the text of each attribute is read. A slot is an attribute that
 * holds elements: `<Picker.items>` inside `<Picker>` is its slot `items`.
 */
export const elementTypes = {
  Form: {
    isContainer: true,
    required: { title: text, totalPages: integer },
    optional: { icon: text },
  },
  Page: {
    isContainer: true,
    required: { pageNumber: integer },
    optional: { pageTitle: text, pageIcon: text },
  },
  View: {
    isContainer: true,
    required: {},
    optional: {
      direction: text,
      backgroundColor: text,
      borderColor: text,
      borderWidth: number,
      flushWithOtherElements: flag,
      hideOnTruthyFieldValue: text,
      hideOnFalseyFieldValue: text,
      marginHorizontal: number,
      marginVertical: number,
      paddingHorizontal: number,
      paddingVertical: number,
    },
  },
  Text: {
    required: { value: text },
    optional: { color: text, backgroundColor: text, align: text },
  },
  TextInput: {
    required: { name: text },
    optional: {
      title: text,
      placeholder: text,
      lines: integer,
      keyboardType: text,
      returnKeyType: text,
      ...field,
    },
  },
  Switch: {
    required: { name: text },
    optional: {
      text,
      selectedColor: text,
      unselectedColor: text,
      thumbColor: text,
      onColor: text,
      offColor: text,
      ...field,
    },
  },
  Picker: {
    required: { name: text },
    optional: { title: text, ...field },
    slots: ['items'],
  },
  'Picker.Item': {
    required: { label: text, value: text },
    optional: {},
  },
  StatePicker: {
    required: { name: text },
    optional: { title: text, placeHolder: text, country: text, ...field },
  },
  Checkbox: {
    required: { name: text, value: text },
    optional: { text, selectedColor: text, unselectedColor: text, ...field },
  },
  DateTimePicker: {
    required: { name: text, mode: text },
    optional: {
      title: text,
      placeholder: text,
      is24Hour: flag,
      displayFormat: text,
      timezoneFromField: text,
      ...field,
    },
  },
  TimezonePicker: {
    required: { name: text },
    optional: { title: text, ...field },
  },
  PhotoScanner: {
    required: { name: text },
    optional: { title: text, scanButtonText: text, rescanButtonText: text },
  },
  TimeWindowWarning: {
    required: { dateField: text, timeField: text },
    optional: { timeDescription: text },
  },
  VehicleInput: {
    required: { name: text },
    optional: { title: text, placeholder: text, ...field },
  },
} as const satisfies Record<string, ElementType>

export interface ElementType {
  /** The element can contain other elements. */
  isContainer?: true
  /**
   * An element that lacks one of these is rejected, whereas a missing optional attribute is read
   * as null.
   */
  required: Readers
  optional: Readers
  /**
   * Names without the element's prefix: "items" stands for `Picker.items`.
   */
  slots?: readonly string[]
}

type Readers = Readonly<Record<string, (text: string) => unknown>>
