/*
 * Turns the element tree of a form template into views. PageElements walks through a list, chooses
 * the spacing or width of each element and passes it to drawElement, which comes back to
 * PageElements for the children of containers. An element that asks for an answer is wrapped in a
 * TaskFormField, around the control that drawControl selects. The type Control ties the two
 * switches together: a new tag has to be handled in one of them, or the code doesn't compile.
 */
import type { FormElement } from 'app/models/forms/TripWorkflowForm'
import { scaleFactor } from 'app/ui/theme'
import { Fragment, memo, type ReactElement } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import {
  TaskFormCheckbox,
  TaskFormPicker,
  TaskFormStatePicker,
  TaskFormSwitch,
  TaskFormTimezonePicker,
} from './choices'
import { TaskFormDateTimePicker } from './TaskFormDateTimePicker'
import { TaskFormField } from './TaskFormField'
import { TaskFormPhotoScanner } from './TaskFormPhotoScanner'
import { TaskFormTextInput } from './TaskFormTextInput'
import { TaskFormVehicleInput } from './TaskFormVehicleInput'
import { TaskFormText, TaskFormView } from './TaskFormView'

interface PageElementsProps {
  /**
   * The memo compares this list by reference, so a render of the parent doesn't redraw an
   * unchanged template.
   */
  elements: readonly FormElement[]
  /** True to put the elements next to each other, if there is enough room. */
  inRow?: boolean
}

/** Renders the elements of a template. */
export const PageElements = memo(({ elements, inRow = false }: PageElementsProps) =>
  elements.map((element, index) => {
    // Looks ahead by one, so only the last checkbox of a group keeps the normal gap below it. Of
    // three with the same name, the first two are pulled together with their successors. Past the
    // end, the next element is undefined and nothing is grouped.
    const isGrouped = !inRow && isSameQuestion(element, elements[index + 1])
    // The order matters, because the later style overrides the basis of the cell: before scaling,
    // a time gets 110, other date pickers 170 and the remaining elements 130.
    const style = inRow ? [styles.cell, getWidth(element)] : isGrouped && styles.grouped
    // biome-ignore lint/suspicious/noArrayIndexKey: a template never changes
    return <Fragment key={index}>{drawElement(element, style)}</Fragment>
  }),
)

/** Returns true if the next checkbox answers the same field. Such checkboxes are close together. */
const isSameQuestion = (element: FormElement, next?: FormElement) =>
  element.tagName === 'Checkbox' &&
  next?.tagName === 'Checkbox' &&
  next.attributes.name === element.attributes.name

/** Returns the width in a row. A date needs more room than a time. */
const getWidth = ({ tagName, attributes }: FormElement) =>
  tagName === 'DateTimePicker' && (attributes.mode === 'time' ? styles.narrowCell : styles.wideCell)

function drawElement(element: FormElement, style: StyleProp<ViewStyle>) {
  switch (element.tagName) {
    case 'Form':
    // These add no view of their own, so a style passed to them has no effect.
    case 'Page':
      return <PageElements elements={element.children} />
    // The direction applies to direct children only. A view nested in a row lays out its own
    // children by its own direction.
    case 'View':
      return (
        <TaskFormView attributes={element.attributes} style={style}>
          <PageElements
            elements={element.children}
            inRow={element.attributes.direction === 'row'}
          />
        </TaskFormView>
      )
    case 'Text':
      return <TaskFormText attributes={element.attributes} style={style} />
    case 'Picker.Item':
    case 'TimeWindowWarning':
      return null
    // The style goes to the wrapper, so spacing and width apply to the field as a whole.
    default:
      return (
        <TaskFormField element={element} style={style}>
          {drawControl(element)}
        </TaskFormField>
      )
  }
}

/** An element that asks the driver for something. */
type Control = Exclude<
  FormElement,
  { tagName: 'Form' | 'Page' | 'View' | 'Text' | 'Picker.Item' | 'TimeWindowWarning' }
>

function drawControl(element: Control): ReactElement {
  switch (element.tagName) {
    // Needs the element itself, because the form context identifies text fields by element object
    // and not by name.
    case 'TextInput':
      return <TaskFormTextInput element={element} />
    case 'Switch':
      return <TaskFormSwitch attributes={element.attributes} />
    case 'Checkbox':
      return <TaskFormCheckbox attributes={element.attributes} />
    case 'Picker':
      return <TaskFormPicker attributes={element.attributes} />
    case 'StatePicker':
      return <TaskFormStatePicker attributes={element.attributes} />
    case 'TimezonePicker':
      return <TaskFormTimezonePicker attributes={element.attributes} />
    case 'DateTimePicker':
      return <TaskFormDateTimePicker attributes={element.attributes} />
    case 'PhotoScanner':
      return <TaskFormPhotoScanner attributes={element.attributes} />
    case 'VehicleInput':
      return <TaskFormVehicleInput attributes={element.attributes} />
  }
}

/**
 * The negative margin moves the next checkbox up by 8 before scaling. Cells grow and shrink from
 * their basis to fill the row.
 */
const styles = StyleSheet.create({
  cell: { flexGrow: 1, flexShrink: 1, flexBasis: 130 * scaleFactor },
  narrowCell: { flexBasis: 110 * scaleFactor },
  wideCell: { flexBasis: 170 * scaleFactor },
  grouped: { marginBottom: -8 * scaleFactor },
})
