/*
 * Draws the state of the Bluetooth connection and turns presses into device actions. The device
 * slice of the store is the single source for what is shown: an action changes the slice, and the
 * selector then redraws the list, the labels and the buttons. A usual pass is scan, tap a found
 * device, then send commands or stream, and the controls for the last two appear only while
 * connectedTo is set. Local state is limited to the command being typed.
 */
import {
  addAutoConnectDevice,
  beginEnumeration,
  beginStreaming,
  connect,
  DEBUGsendCmd,
  disconnect,
  endEnumeration,
  endStreaming,
  removeAutoConnectDevice,
} from 'app/actions/device'
import type { Device } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'
import { Button } from 'app/ui/components/Button'
import { ClearIcon } from 'app/ui/components/Icons'
import { RoundIconButton } from 'app/ui/components/RoundIconButton'
import { useNotice } from 'app/ui/components/useNotice'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { plain, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { DebugScreen } from './DebugScreen'

/** Lets a developer find and connect modules, and send commands to them. */
export function BLETest({ onBack }: { onBack: () => unknown }) {
  const dispatch = useAppDispatch()
  const device = useAppSelector(state => state.device)
  // connectingTo and connectedTo are separate fields, so the screen can show a connection being
  // made and one that is complete at the same time.
  const { connectedTo, connectingTo, autoConnectDevices, isScanning, isStreaming } = device
  const { prompt, attempt } = useNotice()
  // Passes the dispatch as a function, so it starts inside attempt and a rejected action is dealt
  // with there. The prompt from the same hook has to stay in the tree for its notices to appear.
  const run = (action: AsyncAction) => attempt(() => dispatch(action))

  return (
    <DebugScreen title="Debug BLE" onBack={onBack}>
      {connectedTo && <CommandRow onSend={command => run(DEBUGsendCmd(command))} />}
      <Text style={styles.text}>connectingTo: {connectingTo?.displayName ?? 'none'}</Text>
      <Text style={styles.text}>connectedTo: {connectedTo?.displayName ?? 'none'}</Text>
      <Text style={styles.text}>Saved Devices:</Text>
      {autoConnectDevices.map(saved => (
        <View key={saved.uid} style={styles.row}>
          <Text style={styles.text}>{saved.displayName}</Text>
          <RoundIconButton
            icon={<ClearIcon />}
            size={28}
            aria-label={`Forget ${saved.displayName}`}
            onPress={() => run(removeAutoConnectDevice(saved))}
          />
        </View>
      ))}
      <Button
        text={isScanning ? 'Stop scanning' : 'Scan for devices'}
        onPress={() => dispatch(isScanning ? endEnumeration() : beginEnumeration())}
      />
      {isScanning && <Text style={styles.text}>Devices (tap to connect):</Text>}
      {device.foundDevices.map(found => {
        // Decides what a tap on a found device does. A device that is connected or connecting is
        // added to the saved devices, and another one is connected. With no connection, both
        // optional uids are undefined and match no found device, so a tap connects.
        const isInUse = found.uid === connectedTo?.uid || found.uid === connectingTo?.uid
        return (
          <Button
            key={found.uid}
            text={found.displayName ?? found.uid}
            subText={describe(found, connectedTo, connectingTo)}
            height={46}
            onPress={() => run(isInUse ? addAutoConnectDevice(found) : connect(found, true))}
          />
        )
      })}
      {connectedTo && (
        <>
          <Button text="Disconnect" onPress={() => run(disconnect(connectedTo))} />
          <Button
            text={isStreaming ? 'Stop Streaming' : 'Start Streaming'}
            onPress={() => dispatch(isStreaming ? endStreaming() : beginStreaming())}
          />
        </>
      )}
      {prompt}
    </DebugScreen>
  )
}

/**
 * Keeps the typed command in its own state, which is lost when the connection ends because the
 * parent then stops drawing this row. Sending leaves the text in place, so the same command can be
 * sent again.
 */
function CommandRow({ onSend }: { onSend: (command: string) => unknown }) {
  const [command, setCommand] = useState('')
  return (
    <View style={styles.row}>
      <View style={styles.command}>
        <TextInputWithIcon
          placeholder="Command"
          value={command}
          onChangeText={setCommand}
          autoCorrect={false}
        />
      </View>
      <Button text="SEND" width={60} onPress={() => onSend(command)} />
    </View>
  )
}

/**
 * Builds the second line of a device's button by comparing uids, not objects, so a found device
 * still matches when the store holds another object for it.
 */
function describe({ uid, rssi }: Device, connected: Device | null, connecting: Device | null) {
  // Connected is tested before connecting, so it wins if both match. The VIN is read from the
  // connected device, not from the found one, and is left out while it is empty. A device that
  // matches neither, with rssi -60, gives "RSSI: -60".
  if (uid === connected?.uid) return `Connected${connected.vin ? `, VIN=${connected.vin}` : ''}`
  return uid === connecting?.uid ? 'Connecting...' : `RSSI: ${rssi}`
}

const styles = StyleSheet.create({
  text: plain('normalText'),
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 * scaleFactor },
  command: { width: 200 },
})
