/*
 * Lets the driver edit and confirm the routing profile in a form generated from
 * routingParameterFields. The saved profile becomes the initial values, and submitting turns the
 * form's values back into a profile, which is stored before a route may be calculated. The confirm
 * button lies in the header, outside the form, so it submits through the form's name. The license
 * agreement can be opened from here, but closing it doesn't affect the form.
 */
import { calculateRouteWithPreview, routeLimits, setRoutingProfile } from 'app/actions/mapping'
import type { DashboardRoutes } from 'app/actions/ui/routes'
import { describeError } from 'app/core/errors'
import { Field, Form, type FormValues, useFormValue } from 'app/core/forms'
import { getLogger } from 'app/core/logging'
import { RoutingProfile } from 'app/models/ModelRegistry'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { TextButton } from 'app/ui/components/TextButton'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { FormErrors } from 'app/ui/forms/FormErrors'
import type { FieldHandle } from 'app/ui/forms/fields'
import { PickerWithIcon } from 'app/ui/forms/PickerWithIcon'
import { Switch } from 'app/ui/forms/Switch'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { linkButton, screenStyles } from 'app/ui/screens/shared/styles'
import { CommonStyles, scaleFactor } from 'app/ui/theme'
import { useEffect, useRef, useState } from 'react'
import { Keyboard, StyleSheet, Text, View } from 'react-native'
import { EulaModal } from './EulaModal'
import { labelField, routingParameterFields } from './routingParameterFields'

const logger = getLogger('app.ui.screen.RoutingParameters')

/**
 * The name ties together the Form, the submit hook and the reading of single values. All three
 * must use the same one.
 */
const form = 'routingParameters'

interface RoutingParametersProps extends RouteParams<DashboardRoutes, 'RoutingParameters'> {
  onBack: () => unknown
  onConfirm: () => unknown
}

/** Asks for the dimensions and the type of the truck, and which roads it should take. */
export function RoutingParameters({
  startRouteCalculationOnConfirm = false,
  onBack,
  onConfirm,
}: RoutingParametersProps) {
  const dispatch = useAppDispatch()
  const submit = useSubmit(form)
  const profile = useAppSelector(state => state.mapping.routingProfile)
  // Computed once, when the screen opens. Saving changes the profile in the store while the screen
  // may still be visible, and fresh initial values at that point would reinitialize the form.
  // Without a saved profile, a new one supplies the values.
  const [initialValues] = useState(() => getInitialValues(profile ?? new RoutingProfile()))
  const [isAgreementShown, showAgreement] = useState(false)
  useEffect(() => logger.debug('Constructing RoutingParameters screen'), [])

  // The order matters: the profile is stored first, so that the route calculation doesn't start
  // before that is done. If storing fails, the await throws, and neither the calculation nor
  // onConfirm runs.
  const save = async (values: FormValues) => {
    logger.debug(`Submitted values: ${JSON.stringify(values)}`)
    const updated = RoutingProfile.fromForm(values)
    logger.debug(`Updated profile: ${JSON.stringify(updated)}`)
    await dispatch(setRoutingProfile(updated))
    if (startRouteCalculationOnConfirm) {
      // Not awaited, so the screen moves on while the route is being calculated. A failure is
      // logged here and doesn't keep the driver on the screen.
      dispatch(calculateRouteWithPreview()).catch(error =>
        logger.info(`no route: ${describeError(error)}`),
      )
    }
    onConfirm()
  }

  return (
    <FormScreen
      header={{
        left: backButton(onBack),
        title: 'TRUCK ROUTING\nPARAMETERS',
        right: doneButton('CONFIRM', submit),
      }}
    >
      <Text style={screenStyles.text}>
        Please confirm your truck routing parameters for map navigation. The values will be saved in
        your profile.
      </Text>
      <Text style={[screenStyles.text, CommonStyles.sansBold]}>
        Routes account for tolls, hazmat, ferries, borders and your governor. {routeLimits}
      </Text>
      <Form name={form} initialValues={initialValues} keepDirtyOnReinitialize onSubmit={save}>
        <Fields />
        <FormErrors />
      </Form>
      <Text style={screenStyles.hint}>
        Only individuals who have agreed to the End User License Agreement are permitted to use the
        routing and navigation features in this App. By using the routing and navigation features
        herein, you agree to the terms and conditions in the end user license agreement. If you you
        do not agree, click back and do not use the application for navigation or routing.
      </Text>
      <TextButton
        {...linkButton}
        text="Click here to review the End User License Agreement."
        onPress={() => showAgreement(true)}
      />
      <EulaModal
        visible={isAgreementShown}
        confirmButtonText="OK"
        onConfirm={() => showAgreement(false)}
      />
    </FormScreen>
  )
}

/**
 * Works on a copy, so the profile in the store isn't modified. An enum without a value, null or
 * undefined, gets its default, while other fields without a value stay as they are. An enum that
 * has a value keeps it.
 */
function getInitialValues(profile: RoutingProfile) {
  const values: FormValues = { ...profile }
  for (const field of routingParameterFields)
    if (field.type === 'enum' && values[field.key] == null) values[field.key] = field.default
  return values
}

/**
 * Turns each field description into a switch, a picker or a numeric input, in the order of the
 * list. That order also decides where the keyboard's "next" key leads.
 */
function Fields() {
  // Maps the keys of the text fields to their inputs. It lives in a ref, so it survives renders,
  // and filling it doesn't cause another one.
  const handles = useRef(new Map<string, FieldHandle>())
  // Read from the form and not from the saved profile, so titles and placeholders follow as soon
  // as the value changes, before anything is saved.
  const isMetric = useFormValue(form, 'metric') === true
  return routingParameterFields.map((field, index) => {
    // Undefined for the last field, which is why the uses below allow for it.
    const next = routingParameterFields[index + 1]
    const help = field.text && <Text style={screenStyles.hint}>{field.text}</Text>
    if (field.type === 'boolean') {
      return (
        <View key={field.key} style={styles.row}>
          <View style={styles.label}>
            <Text style={[screenStyles.text, CommonStyles.sansBold]}>{field.title}</Text>
            {help}
          </View>
          <Field name={field.key} component={Switch} aria-label={field.title} />
        </View>
      )
    }
    if (field.type === 'enum') {
      return (
        <TitledBlock key={field.key} title={field.title}>
          <Field
            name={field.key}
            component={PickerWithIcon}
            itemValues={field.options}
            icon={<FontAwesomeIcon name="angle-down" size={20 * scaleFactor} />}
          />
          {help}
        </TitledBlock>
      )
    }
    // The boolean and enum cases have returned by now, so just text fields get here, and their
    // labels depend on the unit system.
    const { title, placeholder } = labelField(field, isMetric)
    return (
      <TitledBlock key={field.key} title={title}>
        <Field
          ref={handle => {
            // React passes null when the input goes away. Such calls are skipped, so the map holds
            // no null handles.
            if (handle) handles.current.set(field.key, handle)
          }}
          name={field.key}
          component={TextInputWithIcon}
          placeholder={placeholder}
          keyboardType="numeric"
          validate={field.validators}
          returnKeyType={next?.type === 'text' ? 'next' : 'done'}
          onSubmitEditing={() => {
            // Mirrors the choice of the return key above. If a text field is followed by another
            // one, the key reads "next" and moves the focus there. If a switch, a picker or
            // nothing follows, it reads "done" and hides the keyboard.
            if (next?.type === 'text') handles.current.get(next.key)?.focus()
            else Keyboard.dismiss()
          }}
        />
        {help}
      </TitledBlock>
    )
  })
}

/**
 * The label takes the width that the switch leaves, so a long title or hint wraps instead of
 * pushing the switch out of the row.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 * scaleFactor },
  label: { flex: 1, gap: 2 * scaleFactor },
})
