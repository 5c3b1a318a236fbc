import {
  type FieldErrors,
  FormContext,
  type FormState,
  getErrorText,
  getFormState,
} from 'app/core/forms'
import { describeFailure } from 'app/ui/components/describeFailure'
import { ErrorModal } from 'app/ui/components/ErrorModal'
import { RevealContext } from 'app/ui/components/KeyboardAwareScroll'
import { useAppSelector } from 'app/ui/hooks/store'
import { Colors, CommonStyles, commonSizes } from 'app/ui/theme'
import { use, useEffect, useRef, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { shallowEqual } from 'react-redux'

export interface FormErrorsProps {
  /** Name of the form. The surrounding form if missing. */
  name?: string
  /** The fields whose errors are listed, in this order. All fields if missing. */
  fields?: readonly string[]
  /** Name of an error that replaces the errors of several fields. */
  consolidatedErrorField?: string
  /** Shown above the list, unless the list is empty. */
  summaryText?: string
  /** Receives the error of a failed submission when the driver closes its prompt. */
  onPress?: (error: unknown) => unknown
}

/**
 * Lists the errors of the form's touched fields, and scrolls them into view if they prevent a
 * submission. Shows a prompt if a submission fails.
 */
export function FormErrors({
  name,
  fields,
  consolidatedErrorField,
  summaryText,
  onPress,
}: FormErrorsProps) {
  const formAround = use(FormContext)
  const formName = name ?? formAround?.name ?? ''
  const errors = useAppSelector(
    state => getShownErrors(getFormState(state, formName), fields, consolidatedErrorField),
    shallowEqual,
  )
  const formError = useAppSelector(state => getFormState(state, formName)?.formError)
  const [closedError, setClosedError] = useState<typeof formError>()

  const list = useRef<View>(null)
  const reveal = use(RevealContext)
  const refusals = useAppSelector(state => getFormState(state, formName)?.refusals ?? 0)
  useEffect(() => {
    if (refusals > 0) reveal?.(list.current!)
  }, [refusals, reveal])

  return (
    <View ref={list} aria-live="polite">
      {errors.length > 0 && summaryText && <Text style={styles.text}>{summaryText}</Text>}
      {errors.map((error, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two fields can have the same error
        <View key={index} style={styles.row}>
          <View style={styles.dot} />
          <Text style={[styles.text, styles.error]}>{error}</Text>
        </View>
      ))}
      <ErrorModal
        visible={Boolean(formError?.message) && formError !== closedError}
        errorText={formError && describeFailure(formError.originalError)}
        buttonText="BACK"
        onButtonPress={() => {
          setClosedError(formError)
          return onPress?.(formError?.originalError)
        }}
      />
    </View>
  )
}

export function getShownErrors(
  form: Pick<FormState, 'fieldOrder' | 'fields' | 'errors'> | undefined,
  names = form?.fieldOrder ?? [],
  consolidatedErrorField = '',
): string[] {
  if (!form) return []
  const isTouched = (name: string) => form.fields[name]?.touched
  const consolidated = getErrorFields(form.errors, consolidatedErrorField)
  const single = names.filter(name => isTouched(name) && !consolidated.includes(name))
  const shown = consolidated.some(isTouched) ? [consolidatedErrorField, ...single] : single
  return shown.flatMap(name => getErrorText(form.errors[name]) ?? [])
}

function getErrorFields(errors: FieldErrors, name: string): readonly string[] {
  const error = errors[name]
  return typeof error === 'object' ? (error?.errorFields ?? []) : []
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: commonSizes.size4 },
  dot: {
    width: 2 * commonSizes.size3,
    height: 2 * commonSizes.size3,
    borderRadius: commonSizes.size3,
    backgroundColor: Colors.errorTextColor,
  },
  text: { ...CommonStyles.errorText, ...CommonStyles.openSansFont },
  error: { flex: 1 },
})
