/*
 * Lets the driver choose a rule set, a duty cycle, a vehicle type and exceptions, and keeps the
 * first two consistent. `ValidCyclesFor` says which cycles a rule set includes, and it is applied
 * three times: to the starting values, to the list of choices, and when the rule set changes. The
 * exceptions come from a list whose keys are also the names of the form's fields. The caller gets
 * all values through `onSubmit`.
 */
import { changeFieldValue, Form, useField, useFormValue } from 'app/core/forms'
import { getLogger } from 'app/core/logging'
import { HosCycleType, HosRulesMode, HosVehicleType, ValidCyclesFor } from 'app/models/hos'
import type { User } from 'app/models/ModelRegistry'
import {
  DutyCycleOptions,
  HOSExceptions,
  HosRulesModeOptions,
  VehicleTypeOptions,
} from 'app/models/profile/ProfileOptions'
import { IonIcon } from 'app/ui/components/GlyphIcons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { FormErrors } from 'app/ui/forms/FormErrors'
import { Switch } from 'app/ui/forms/Switch'
import { useAppDispatch } from 'app/ui/hooks/store'
import { Colors, plain, scaleFactor, semibold } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { ProfilePicker } from './ProfileField'

export interface HOSRulesProps {
  formName?: string
  /**
   * The whole driver record, of which `readValues` takes the rule settings.
   */
  HOSRules: User
  /** Hides the exceptions that only the carrier can change. */
  showEditableFieldsOnly?: boolean
  onSubmit: (values: HOSRulesValues) => unknown
}

export type HOSRulesValues = ReturnType<typeof readValues>

const logger = getLogger('app.ui.components.HOSRules')

/** Shows the hours-of-service rules that apply to the driver. */
export function HOSRules({
  formName = 'HOSRules',
  HOSRules: driver,
  showEditableFieldsOnly = false,
  onSubmit,
}: HOSRulesProps) {
  const dispatch = useAppDispatch()
  const initial = readValues(driver)
  // The unsaved choice comes first, so the list of cycles changes as soon as another rule set is
  // picked.
  const mode = useFormValue<string>(formName, 'hosRulesMode') ?? initial.hosRulesMode
  const cycle = useFormValue<string>(formName, 'dutyCycleType') ?? initial.dutyCycleType
  // A mode without an entry gives an empty list instead of an error.
  const cycleOptions = DutyCycleOptions.filter(({ value }) => ValidCyclesFor[mode]?.has(value))
  // Without `showEditableFieldsOnly`, exceptions that the driver can't change are listed too, with
  // a locked switch and a note.
  const exceptions = HOSExceptions.USExceptions.filter(
    ({ editable }) => editable || !showEditableFieldsOnly,
  )

  // Leaves the cycle alone if the new rules include it. Otherwise a return to the starting rule
  // set brings back the starting cycle, and any other rule set gets the first cycle of its set, in
  // insertion order.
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
      <ProfilePicker
        title="RULE SELECTION"
        showTitle
        name="hosRulesMode"
        itemValues={HosRulesModeOptions}
        icon={arrow}
        onValueChange={changeMode}
      />
      <ProfilePicker
        title="PICK DUTY CYCLE"
        showTitle
        name="dutyCycleType"
        itemValues={cycleOptions}
        icon={arrow}
      />
      <ProfilePicker
        title="VEHICLE TYPE"
        showTitle
        name="vehicleType"
        itemValues={VehicleTypeOptions}
        icon={arrow}
      />
      <TitledBlock title="US EXCEPTIONS" titleTextAlign="center" titleMarginTop={16 * scaleFactor}>
        {exceptions.map(({ key, ...exception }) => (
          <ExceptionRow key={key} name={key} {...exception} />
        ))}
      </TitledBlock>
      <FormErrors />
    </Form>
  )
}

interface ExceptionRowProps {
  /**
   * The exception's `key` is passed a second time under this name, because React doesn't hand
   * `key` to the component.
   */
  name: keyof HOSRulesValues
  title: string
  text: string
  editable: boolean
}

/**
 * A component of its own because `useField` is a hook: each row calls it once, whereas a call
 * inside the parent's `map` would vary with the number of exceptions.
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
      <Switch
        field={useField(name)}
        disabled={!editable}
        trackColor={trackColor}
        aria-label={title}
      />
    </View>
  )
}

/**
 * Fills gaps in the record, so the form starts with a complete set of values. With no cycle saved,
 * `US_70_8` is tried: it stays if the rule set includes it, otherwise the first included cycle is
 * used. `Boolean` turns a missing exception into false, so the switches start with a real on or
 * off.
 */
function readValues(driver: User) {
  const hosRulesMode = driver.hosRulesMode ?? HosRulesMode.FMCSA
  const cycle = driver.dutyCycleType ?? HosCycleType.US_70_8
  // For a mode without an entry, the set holds just the cycle itself, so the check below keeps it.
  const cycles = ValidCyclesFor[hosRulesMode] ?? new Set([cycle])
  return {
    hosRulesMode,
    // Hours can't be calculated with a cycle that the rules don't include.
    dutyCycleType: cycles.has(cycle) ? cycle : [...cycles][0],
    vehicleType: driver.vehicleType ?? HosVehicleType.PROPERTY,
    exUs30MinuteBreak: Boolean(driver.exUs30MinuteBreak),
    exUs24HourCycleReset: Boolean(driver.exUs24HourCycleReset),
    exemptFromHosRules: Boolean(driver.exemptFromHosRules),
  }
}

const arrow = <IonIcon name="ios-arrow-down" size={14 * scaleFactor} />

const trackColor = { false: Colors.mediumGrayColor, true: Colors.greenColor }

const styles = StyleSheet.create({
  exception: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12 * scaleFactor,
    paddingVertical: 10 * scaleFactor,
  },
  texts: { flex: 1, gap: 2 * scaleFactor },
  title: semibold('normalText'),
  text: plain('smallText', Colors.lightGrayTextColor),
  note: { color: Colors.yellowColor },
})
