/*
 * Draws the entry menu of the debug tools and edits a few settings in place. Navigation is left to
 * the parent: each menu button just calls a callback from the props. The simulator host, the
 * Bluetooth state and the deletion flags are read from the store and written back through
 * dispatched actions. Sending logs goes through attempt, whose prompt is drawn at the end of the
 * column.
 */
import { setDestroyStoredAppDataOnStartup } from 'app/actions/debug'
import { setBleState, setEldSimHost } from 'app/actions/device'
import { sendDiagnostics } from 'app/actions/diagnostics'
import { Button } from 'app/ui/components/Button'
import { ChevronRightIcon, NavBarCancelIcon } from 'app/ui/components/Icons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useNotice } from 'app/ui/components/useNotice'
import { PickerWithIcon } from 'app/ui/forms/PickerWithIcon'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Colors, CommonStyles } from 'app/ui/theme'
import { useState } from 'react'
import { Text } from 'react-native'
import { DayReport } from './DayReport'
import { DebugScreen } from './DebugScreen'

/**
 * The parent owns the navigation, so a new tool needs a callback here, a button below and a screen
 * in the parent.
 */
interface DashboardProps {
  onClose: () => unknown
  onDummyData: () => unknown
  onTestExceptions: () => unknown
  onMapTest: () => unknown
  onWorkflowNav: () => unknown
  onBLETest: () => unknown
  onDispatcher: () => unknown
}

/** Shows the debug menu, with the other tools and the settings that have no screen of their own. */
export function Dashboard(props: DashboardProps) {
  const dispatch = useAppDispatch()
  // The host field has no local copy. Each keystroke is dispatched and the field shows what the
  // store then holds, so a half-typed host is in the store too.
  const simulatorHost = useAppSelector(state => state.device.eldSimHost)
  const reportedState = useAppSelector(state => state.device.bleState)
  // The store's value only seeds the picker. useState ignores later values of reportedState, so a
  // change of state from elsewhere does not move the picker while this screen stays mounted.
  const [bleState, chooseBleState] = useState(reportedState)
  const { prompt, attempt } = useNotice()

  return (
    <DebugScreen
      title="Debug"
      back={{ text: 'Close', icon: <NavBarCancelIcon /> }}
      onBack={props.onClose}
    >
      <Button text="DUMMY DATA" onPress={props.onDummyData} />
      <Button text="TEST EXCEPTIONS" onPress={props.onTestExceptions} />
      <Button text="MAP TEST" onPress={props.onMapTest} />
      <Button text="WORKFLOW & NAV" onPress={props.onWorkflowNav} />
      <Button text="BLE" onPress={props.onBLETest} />
      <Button text="DISPATCHER" onPress={props.onDispatcher} />
      <TitledBlock title="ELD Simulator Hostname/IP:">
        <TextInputWithIcon
          value={simulatorHost}
          onChangeText={text => dispatch(setEldSimHost(text))}
          autoCorrect={false}
        />
      </TitledBlock>
      <TitledBlock title="BLE State:">
        <PickerWithIcon
          icon={<ChevronRightIcon />}
          itemValues={bleStates}
          selectedValue={bleState}
          onValueChange={value => {
            // The local choice is set as well as the store, because the picker reads only the
            // local one and would otherwise stay on its old item.
            chooseBleState(value)
            dispatch(setBleState(value))
          }}
        />
      </TitledBlock>
      <DestroyButtons />
      <Button
        text="SEND LOGS TO SERVER"
        onPress={() => attempt(() => dispatch(sendDiagnostics()))}
      />
      <DayReport />
      {prompt}
    </DebugScreen>
  )
}

/** Shows buttons for deleting stored data on the next start. */
function DestroyButtons() {
  // Each button flips one flag and takes its label from the flag's present value, so a second
  // press cancels the first. Nothing is deleted here: the flags only record the request.
  const dispatch = useAppDispatch()
  const flags = useAppSelector(state => state.debug.destroyStoredAppDataOnStartup)
  // Collects the names of the flags that are on, for the warning below. With db true and backend
  // false it gives ['db'], and the text reads "Stored app data (db) will be deleted on next app
  // startup." With no flag on, the list is empty and the warning is hidden.
  const set = Object.entries(flags).flatMap(([name, isSet]) => (isSet ? [name] : []))
  return (
    <>
      <Button
        text={flags.db ? 'CANCEL DESTROY LOCAL DB' : 'DESTROY LOCAL DB\nON NEXT STARTUP'}
        height={42}
        onPress={() => dispatch(setDestroyStoredAppDataOnStartup({ db: !flags.db }))}
      />
      <Button
        text={flags.backend ? 'CANCEL DESTROY MOCKBACKEND' : 'DESTROY MOCKBACKEND\nON NEXT STARTUP'}
        height={42}
        onPress={() => dispatch(setDestroyStoredAppDataOnStartup({ backend: !flags.backend }))}
      />
      {set.length > 0 && (
        <Text style={[CommonStyles.sansBold, { color: Colors.redColor }]}>
          Stored app data ({set.join(', ')}) will be deleted on next app startup.
        </Text>
      )}
    </>
  )
}

/**
 * Each pair holds the value that is dispatched, then the label that is shown: ['PoweredOff',
 * 'Powered Off'] becomes { value: 'PoweredOff', label: 'Powered Off' }. The first text must stay a
 * state that setBleState accepts, while the second can be reworded freely.
 */
const bleStates = [
  ['Unsupported', 'Unsupported'],
  ['Unauthorized', 'Unauthorized'],
  ['Unknown', 'Unknown State'],
  ['Resetting', 'Resetting'],
  ['PoweredOff', 'Powered Off'],
  ['PoweredOn', 'Powered On'],
].map(([value, label]) => ({ value, label }))
