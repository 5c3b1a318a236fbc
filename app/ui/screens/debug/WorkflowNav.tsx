/*
 * Puts development tools for trips, maps and forms on one screen. The trip buttons and both form
 * pickers run through attempt, which turns a failure into a debug line, while the map buttons and
 * the config dump call their actions directly. Both pickers end in open, which loads the chosen
 * form into the store and only then calls onForm to navigate. The YAML editor does its own loading
 * and shares just onForm with the rest.
 */
import { toggleHideNavigationMap } from 'app/actions/debug'
import { debugStartNextTrip, endTrip, startDriving } from 'app/actions/tripWorkflow'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { FormConfig } from 'app/models/forms/TripWorkflowForm'
import { Model } from 'app/models/RecordBase'
import { systemConsole } from 'app/platform/console'
import { NavigationEngine } from 'app/services/navigation/NavigationEngine'
import { Button } from 'app/ui/components/Button'
import { IonIcon } from 'app/ui/components/GlyphIcons'
import { PickerWithIcon } from 'app/ui/forms/PickerWithIcon'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { createMissingMaps } from 'simulation/missingMaps'
import {
  loadDummyForm,
  macroTestForms,
  OtherControlsForm,
  TestTaskForm,
  testTripForms,
  testTripWorkflowConfigs,
} from 'simulation/testForms'
import { TripFormTypes } from 'simulation/testForms/tripFormTypes'
import { DebugScreen } from './DebugScreen'
import { YamlTask } from './YamlTask'

interface WorkflowNavProps {
  onBack: () => unknown
  /**
   * Gets true if the form was loaded as a trip task and false if it was loaded as a document. The
   * pickers here pass only true; YamlTask can pass either.
   */
  onForm: (forTripWorkflow: boolean) => unknown
}

const logger = getLogger('app.ui.screens.debug.WorkflowNav')

/**
 * Lets a developer run a trip, change what the map can do, and open forms as trips and documents
 * do. Errors are only logged.
 */
export function WorkflowNav({ onBack, onForm }: WorkflowNavProps) {
  const dispatch = useAppDispatch()
  const isMapHidden = useAppSelector(state => state.debug.hideNavigationMap)
  // Loading comes first because the form screen is opened without the form itself, just with a
  // flag. If loading fails, onForm is not called, and the log gets a line that starts with
  // 'loadForm error: '.
  const open = (form: FormConfig) =>
    attempt('loadForm error', async () => {
      await dispatch(loadDummyForm(null, form))
      return onForm(true)
    })

  return (
    <DebugScreen title="Workflow & Nav" onBack={onBack}>
      <Button
        text="START NEXT TRIP"
        onPress={() => attempt('debugStartNextTrip', () => dispatch(debugStartNextTrip()))}
      />
      <Button
        text="START DRIVING"
        onPress={() => attempt('startDriving', () => dispatch(startDriving()))}
      />
      <View style={styles.pair}>
        <Button
          text="END TRIP"
          width={110}
          onPress={() => attempt('endTrip', () => dispatch(endTrip()))}
        />
        <Button
          text={isMapHidden ? 'ALLOW MAP' : 'HIDE MAP'}
          width={110}
          onPress={() => dispatch(toggleHideNavigationMap())}
        />
      </View>
      <Button
        text="PHONE WITHOUT MAPS"
        onPress={() =>
          dispatch(({ mapping: { sdk } }) => {
            // Only a NavigationEngine can take the replacement maps. With any other sdk, pressing
            // the button changes nothing.
            if (sdk instanceof NavigationEngine) sdk.takeMaps(createMissingMaps())
          })
        }
      />
      <Button text="DUMP DUMMY CONFIG" onPress={dumpConfig} />
      <FormPicker hint="Select a Form" forms={tripForms} onChoose={open} />
      <FormPicker
        hint="Select a Macro"
        forms={macroTestForms.map(form => [form.name!, form])}
        onChoose={open}
      />
      <YamlTask onForm={onForm} />
    </DebugScreen>
  )
}

/**
 * Runs an action and swallows its failure, so callers can leave the returned promise alone. The
 * name becomes the prefix of the log line: a refused START DRIVING is logged as 'startDriving: '
 * followed by the error's message.
 */
async function attempt(name: string, action: () => unknown) {
  try {
    // The await matters even though the result is dropped. Without it, a dispatch that rejects
    // later would miss the catch below and become an unhandled rejection.
    await action()
  } catch (error) {
    logger.debug(`${name}: ${toError(error).message}`)
  }
}

/** Writes the plan of a test trip to the console. The log would shorten and redact it. */
function dumpConfig() {
  const config = Model.serialize(testTripWorkflowConfigs.Config1)
  // Without an indent argument, JSON.stringify puts the whole plan on one line. The output is thus
  // a title line and a JSON line, which can be split at the line break and parsed.
  systemConsole.write('INFO', `Config1:\n${JSON.stringify(config)}`)
}

type LabelledForm = readonly [label: string, form: FormConfig]

interface FormPickerProps {
  hint: string
  forms: readonly LabelledForm[]
  onChoose: (form: FormConfig) => unknown
}

function FormPicker({ hint, forms, onChoose }: FormPickerProps) {
  // Holds the chosen position in forms as a string, since the picker's values are strings. The
  // empty string stands for the hint.
  const [index, setIndex] = useState('')
  return (
    <PickerWithIcon
      icon={<IonIcon name="ios-arrow-down" />}
      itemValues={[
        { label: hint, value: '' },
        ...forms.map(([label], position) => ({ label, value: String(position) })),
      ]}
      selectedValue={index}
      onValueChange={value => {
        setIndex(value)
        // Going back to the hint only resets the picker. Otherwise the value is turned back into a
        // position and the second item of that pair is the form: in tripForms, '0' gives the
        // Accident form.
        if (value !== '') return onChoose(forms[Number(value)][1])
      }}
    />
  )
}

/**
 * The order here is the order in the picker. Choices go by position and labels are only displayed,
 * so entries can be moved or renamed without changing other code.
 */
const tripForms: readonly LabelledForm[] = [
  ['Accident', testTripForms[TripFormTypes.Accident]],
  ['Cargo Damage', testTripForms[TripFormTypes.CargoDamage]],
  ['Departed', testTripForms[TripFormTypes.Departed]],
  ['Emergency', testTripForms[TripFormTypes.Emergency]],
  ['Empty', testTripForms[TripFormTypes.Empty]],
  ['Equipment Status', testTripForms[TripFormTypes.EquipmentStatus]],
  ['Finished Loading', testTripForms[TripFormTypes.FinishedLoading]],
  ['Breakdown', testTripForms[TripFormTypes.ReportBreakdown]],
  ['Dentention', testTripForms[TripFormTypes.ReportDetention]],
  ['Report Weight', testTripForms[TripFormTypes.ReportWeight]],
  ['Securement Repair/Replace', testTripForms[TripFormTypes.SecurementRepairReplace]],
  ['Tractor/Trailer Verification', testTripForms[TripFormTypes.TractorTrailerVerification]],
  ['Test Form', TestTaskForm],
  ['Other Controls', OtherControlsForm],
]

const styles = StyleSheet.create({
  pair: { flexDirection: 'row', gap: 20 },
})
