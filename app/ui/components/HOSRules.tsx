/*
 * Lets the driver edit the hours-of-service settings of a user record in a form. The selected rule
 * mode limits which duty cycles are offered, and a change of mode also replaces a cycle that the
 * new mode doesn't allow. The US exceptions are listed as switches, and those the driver may not
 * edit are disabled or left out. Values missing in the record are replaced by defaults before they
 * reach the form.
 */
import { changeFieldValue, Field, Form, useField, useFormValue } from 'app/core/forms'
import { getLogger } from 'app/core/logging'
import { HosCycleType, HosRulesMode, HosVehicleType, ValidCyclesFor } from 'app/models/hos'
import type { User } from 'app/models/ModelRegistry'
import {
  DutyCycleOptions,
  HOSExceptions,
  HosRulesModeOptions,
  VehicleTypeOptions,
} from 'app/models/ProfileOptions'
import { useAppDispatch } from 'app/ui/hooks/store'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { FormErrors } from './FormErrors'
import { IonIcon } from './GlyphIcons'
import { PickerWithIcon } from './PickerWithIcon'
import { Switch } from './Switch'
import { TitledBlock } from './TitledBlock'

export interface HOSRulesProps {
  formName?: string
  /**
   * A whole user record, of which readValues uses six fields.
   */
  HOSRules: User
  /** Hides the exceptions that only the carrier can change. */
  showEditableFieldsOnly?: boolean
  onSubmit: (values: HOSRulesValues) => unknown
}

/**
 * Follows from readValues, so the defaults, the form and onSubmit share one set of fields.
 */
export type HOSRulesValues = ReturnType<typeof readValues>

const logger = getLogger('app.ui.components.HOSRules')

/** The hours-of-service rules that the driver works by. */
export function HOSRules({
  formName = 'HOSRules',
  HOSRules: driver,
  showEditableFieldsOnly = false,
  onSubmit,
}: HOSRulesProps) {
  const dispatch = useAppDispatch()
  const initial = readValues(driver)
  // Mode and cycle are read from the form so that the options follow unsaved choices; the initial
  // values stand in while the form has none.
  const mode = useFormValue<string>(formName, 'hosRulesMode') ?? initial.hosRulesMode
  const cycle = useFormValue<string>(formName, 'dutyCycleType') ?? initial.dutyCycleType
  // A mode without an entry in ValidCyclesFor leaves the list empty instead of throwing.
  const cycleOptions = DutyCycleOptions.filter(({ value }) => ValidCyclesFor[mode]?.has(value))
  const exceptions = HOSExceptions.USExceptions.filter(
    ({ editable }) => editable || !showEditableFieldsOnly,
  )

  // Keeps the pair of mode and cycle valid. A cycle that the new mode also allows stays selected.
  // Otherwise, going back to the initial mode restores the initial cycle, and any other mode gets
  // the first cycle of its set. For example, if mode A starts with cycle X and mode B allows only
  // Y, picking B selects Y, and returning to A selects X again, provided A doesn't allow Y. Unlike
  // the filter above, this needs an entry in ValidCyclesFor for the new mode.
  const changeMode = (newMode: string) => {
    const cycles = ValidCyclesFor[newMode]
    if (cycles.has(cycle)) return
    const newCycle = newMode === initial.hosRulesMode ? initial.dutyCycleType : [...cycles][0]
    dispatch(changeFieldValue(formName, 'dutyCycleType', newCycle))
  }

  const submit = (values: HOSRulesValues) => {
    logger.trace(`Duty cycle: ${values.dutyCycleType} Vehicle type: ${values.vehicleType}`)
    return onSubmit(values)
  }

  return (
    <Form<HOSRulesValues>
      name={formName}
      initialValues={initial}
      enableReinitialize
      keepDirtyOnReinitialize
      submitAll
      onSubmit={submit}
    >
      <RuleBlock title="RULE SELECTION">
        <Field
          name="hosRulesMode"
          component={PickerWithIcon}
          itemValues={HosRulesModeOptions}
          icon={arrow}
          onValueChange={changeMode}
        />
      </RuleBlock>
      <RuleBlock title="PICK DUTY CYCLE">
        <Field
          name="dutyCycleType"
          component={PickerWithIcon}
          itemValues={cycleOptions}
          icon={arrow}
        />
      </RuleBlock>
      <RuleBlock title="VEHICLE TYPE">
        <Field
          name="vehicleType"
          component={PickerWithIcon}
          itemValues={VehicleTypeOptions}
          icon={arrow}
        />
      </RuleBlock>
      <TitledBlock title="US EXCEPTIONS" titleTextAlign="center" titleMarginTop={16 * scaleFactor}>
        {exceptions.map(({ key, ...exception }) => (
          <ExceptionRow key={key} name={key} {...exception} />
        ))}
      </TitledBlock>
      <FormErrors />
    </Form>
  )
}

const RuleBlock = ({ title, children }: { title: string; children: ReactNode }) => (
  <TitledBlock title={title} titleMarginTop={6 * scaleFactor} titleMarginBottom={3 * scaleFactor}>
    {children}
  </TitledBlock>
)

interface ExceptionRowProps {
  /**
   * Ties the key of an exception to a form value, so an exception needs a field of the same name
   * in readValues.
   */
  name: keyof HOSRulesValues
  title: string
  text: string
  editable: boolean
}

/**
 * A component of its own because it calls a hook for its field: the number of exceptions can
 * change with the filter, and hooks called in the parent's loop would then change in number
 * between renders.
 */
function ExceptionRow({ name, title, text, editable }: ExceptionRowProps) {
  return (
    <View style={styles.exception}>
      <View style={styles.texts}>
        <Text style={styles.title}>{title}</Text>
        <Text style={styles.text}>
          {text}
          {!editable && <Text style={styles.note}> (set by motor carrier)</Text>}
        </Text>
      </View>
      <Switch field={useField(name)} disabled={!editable} aria-label={title} />
    </View>
  )
}

/**
 * Only null or undefined is replaced by the default mode, cycle and vehicle type. The exceptions
 * become real booleans, so a missing one counts as switched off.
 */
function readValues(driver: User) {
  return {
    hosRulesMode: driver.hosRulesMode ?? HosRulesMode.FMCSA,
    dutyCycleType: driver.dutyCycleType ?? HosCycleType.US_70_8,
    vehicleType: driver.vehicleType ?? HosVehicleType.PROPERTY,
    exUs30MinuteBreak: Boolean(driver.exUs30MinuteBreak),
    exUs24HourCycleReset: Boolean(driver.exUs24HourCycleReset),
    exemptFromHosRules: Boolean(driver.exemptFromHosRules),
  }
}

/**
 * One element is enough for the three pickers, since it never changes.
 */
const arrow = <IonIcon name="ios-arrow-down" size={14 * scaleFactor} />

const { normalText, smallText } = Scaling.fontSizes

const styles = StyleSheet.create({
  exception: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12 * scaleFactor,
    paddingVertical: 10 * scaleFactor,
  },
  texts: { flex: 1, gap: 2 * scaleFactor },
  title: { ...CommonStyles.sansSemibold, color: Colors.whiteColor, fontSize: normalText },
  text: { ...CommonStyles.openSansFont, color: Colors.lightGrayTextColor, fontSize: smallText },
  note: { color: Colors.yellowColor },
})
