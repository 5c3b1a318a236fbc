/*
 * Gives the controls of a paged form their common frame and their link to the form store.
 * TaskFormField draws the title and registers the view, while useTaskFormField supplies the field
 * handle, the lock state and the report callback. A default taken from another field is copied by
 * a component that draws nothing, which is mounted even if the target itself is hidden. Everything
 * here needs both the paged form's context and the form's own context above it.
 */
import {
  type FieldOptions,
  FormContext,
  getFormState,
  updateInitialValues,
  useField,
  useFormValue,
} from 'app/core/forms'
import { holdsRing, isHiddenField, isLockedField } from 'app/models/forms/shownFields'
import type { FormElement } from 'app/models/forms/TripWorkflowForm'
import { FieldTitle } from 'app/ui/components/TitledBlock'
import { useAppDispatch } from 'app/ui/hooks/store'
import { bold, Colors, scaleFactor } from 'app/ui/theme'
import { type ReactNode, use, useEffect } from 'react'
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { PagedFormContext } from './PagedFormContext'

interface TaskFormFieldProps {
  element: FormElement & { attributes: { name: string } }
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** Shows a control below its title, unless the template hides the field. */
export function TaskFormField({ element, style, children }: TaskFormFieldProps) {
  const { forReview, requiredFields, validFields, views } = use(PagedFormContext)
  const { tagName, attributes } = element
  const { name } = attributes
  // False or empty when the element takes no default from another field, and then no link is
  // mounted.
  const source = 'defaultValueFromField' in attributes && attributes.defaultValueFromField
  // The button of a scanner already says what it is for.
  const hasTitle = 'title' in attributes && (tagName !== 'PhotoScanner' || forReview)
  const title = (hasTitle && attributes.title) || undefined
  // A vehicle field counts as required whatever the form's field list says, so it never shows
  // "Optional".
  const isRequired = tagName === 'VehicleInput' || requiredFields.has(name)
  return (
    <>
      {/* Stored answers must not change. */}
      {source && !forReview && <DefaultValueLink source={source} target={name} />}
      {!isHiddenField(attributes, validFields) && (
        <View
          ref={view => {
            // PagedForm looks a view up by field name to scroll to the first wrong field, and
            // falls back to the error summary if there is none. It makes a new map when the form
            // changes, and this callback then registers the view again.
            if (view) views.set(name, view)
            return () => {
              views.delete(name)
            }
          }}
          style={[styles.field, style]}
        >
          {title && (
            <View style={styles.titleRow}>
              <Text style={[styles.title, styles.text]}>{title}</Text>
              {!isRequired && <Text style={styles.text}>Optional</Text>}
            </View>
          )}
          <FieldTitle value={title}>{children}</FieldTitle>
        </View>
      )}
    </>
  )
}

/** Connects a control to its field in the surrounding form. */
export function useTaskFormField<T = unknown>(
  element: { name: string; displayMode?: string | null },
  options?: FieldOptions,
) {
  const { name } = element
  const { forReview, validFields, onFieldValueChange } = use(PagedFormContext)
  const field = useField<T>(name, options)
  return {
    field,
    isLocked: forReview || isLockedField(element, validFields),
    /** Reports a change that the control has already written to the field. */
    report: (value: unknown) => onFieldValueChange(name, value),
  }
}

/** Copies the source's value to the target, until the driver changes the target. */
function DefaultValueLink({ source, target }: { source: string; target: string }) {
  const form = use(FormContext)!.name
  const { defaultSources } = use(PagedFormContext)
  const dispatch = useAppDispatch()
  const value = useFormValue(form, source)
  useEffect(() => {
    // An undefined source leaves the target as it is, but null is copied like any other value.
    if (value === undefined) return
    dispatch(services => {
      // Reads the state when the effect runs, because both fields may have changed since the
      // render.
      const { values, initialValues } = getFormState(services.getState(), form)!
      // Compares by identity with the initial value: with an initial 5, a current 5 is unchanged
      // and a typed 7 is changed.
      const isChanged = (name: string) => values[name] !== initialValues[name]
      if (holdsRing(target, defaultSources, isChanged)) return
      // The copy becomes the target's initial value. Written as an ordinary change, it would
      // differ from the initial value and count as an edit by the driver.
      updateInitialValues(form, { [target]: values[source] })(services)
    })
  }, [defaultSources, dispatch, form, source, target, value])
  return null
}

const styles = StyleSheet.create({
  field: { alignSelf: 'stretch' },
  titleRow: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: 8 * scaleFactor,
    marginBottom: 3 * scaleFactor,
  },
  title: { flex: 1 },
  text: bold('smallerText', Colors.lightGrayTextColor),
})
