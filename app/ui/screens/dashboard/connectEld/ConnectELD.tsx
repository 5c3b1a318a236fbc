/*
 * Draws the screen on which a driver picks an ELD module, watches its status and updates its
 * firmware. The modules come from the store; a press on a row goes to the connect flow, and
 * ConnectDialog shows the question or error that follows from that same flow. Refreshing, pressing
 * a row, updating and the dialog's actions share one attempt, so their failures end up in the one
 * prompt drawn at the end of the screen. In landscape, the status gets a column of its own beside
 * the list.
 */
import { beginFirmwareUpgrade, restartEnumeration } from 'app/actions/device'
import { clearToastNotificationsOfType } from 'app/actions/notifications'
import type { Device } from 'app/models/ModelRegistry'
import { NotificationTypes } from 'app/models/notifications'
import { DeviceStatus } from 'app/models/vehicle/connectionStatus'
import { withoutMark } from 'app/models/vehicle/VIN'
import { Button } from 'app/ui/components/Button'
import { ErrorModal } from 'app/ui/components/ErrorModal'
import { backButton } from 'app/ui/components/headerButtons'
import { RefreshableList } from 'app/ui/components/RefreshableList'
import { Screen } from 'app/ui/components/Screen'
import { Spacer } from 'app/ui/components/Spacer'
import { TextButton } from 'app/ui/components/TextButton'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useNotice } from 'app/ui/components/useNotice'
import { useWindowShape } from 'app/ui/hooks/dimensions'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { linkButton, screenStyles } from 'app/ui/screens/shared/styles'
import { bold, Colors, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { ConnectDialog } from './ConnectDialog'
import { DeviceRow } from './DeviceRow'
import { useConnectFlow } from './useConnectFlow'

interface ConnectELDProps {
  onBack: () => unknown
  onTroubleshoot: () => unknown
  onVehicle: () => unknown
}

/** Lets the driver connect the truck's ELD module, and say which truck it is in. */
export function ConnectELD({ onBack, onTroubleshoot, onVehicle }: ConnectELDProps) {
  const dispatch = useAppDispatch()
  const { isLandscape } = useWindowShape()
  const connectedTo = useAppSelector(state => state.device.connectedTo)
  const connectingTo = useAppSelector(state => state.device.connectingTo)
  const foundDevices = useAppSelector(state => state.device.foundDevices)
  // If the phone is reconnecting a module automatically, the driver may leave the screen.
  const needsDriver = useAppSelector(state => state.device.autoConnectFlags.management)
  // The rows and ConnectDialog have to share this one flow, because what is pressed here decides
  // what the dialog asks.
  const connectFlow = useConnectFlow()
  const [isRefreshing, setRefreshing] = useState(false)
  const { prompt, attempt } = useNotice()

  // If both are set, the connected module counts as the current one. Pressing the other one then
  // picks it instead of leaving it.
  const current = connectedTo ?? connectingTo
  // Puts the current module's own object in place of the scan's entry with the same uid, so its
  // row keeps its position. If the scan found A and B, and B is connected, the list is A and the
  // connected B.
  const found = foundDevices.map(device => (device.uid === current?.uid ? current : device))
  // The identity check in includes works because the line above has put current itself into the
  // list. A current module that the scan doesn't list goes first, so the driver can still press it
  // to disconnect. With an empty scan, the list is just that module.
  const devices = !current || found.includes(current) ? found : [current, ...found]

  const refresh = () =>
    attempt(async () => {
      setRefreshing(true)
      try {
        await dispatch(restartEnumeration())
      } finally {
        // Runs if the restart fails, too. Otherwise the list would go on showing that it is
        // refreshing. The error still reaches attempt.
        setRefreshing(false)
      }
    })

  // A press on the current module leaves it, whether it is connected or still connecting. A press
  // on any other row picks that module, even while another one is in use.
  const press = (device: Device) => {
    const isInUse = device.uid === current?.uid
    // Don't wait. The driver can press a module that is still connecting to disconnect it.
    void attempt(() => (isInUse ? connectFlow.leave(device) : connectFlow.pick(device)))
  }

  // Drawn in one of two places, depending on the shape of the window. Turning the phone moves it
  // to another parent and mounts it anew, so nothing that must survive this belongs in local state
  // inside it.
  const status = (
    <>
      <Status attempt={attempt} />
      <Spacer height={scaleFactor} color={Colors.dividerColor} />
      <Help onTroubleshoot={onTroubleshoot} />
    </>
  )

  // Back is disabled only while a module is connecting and the driver is needed for it.
  // ConnectDialog gets onBack itself as onLeave, so dismissing a scan or Bluetooth error isn't
  // held up by this.
  return (
    <Screen
      header={{
        left: { ...backButton(onBack), disabled: needsDriver && connectingTo !== null },
        title: 'CONNECT YOUR ELD',
      }}
      bodyStyle={isLandscape && styles.columns}
    >
      {isLandscape && (
        <ScrollView style={styles.half} contentContainerStyle={screenStyles.column}>
          {status}
        </ScrollView>
      )}
      <RefreshableList
        style={isLandscape && styles.half}
        contentContainerStyle={screenStyles.column}
        data={devices}
        keyExtractor={getUid}
        renderItem={({ item }) => (
          <DeviceRow
            device={item}
            isConnected={item.uid === connectedTo?.uid}
            isConnecting={item.uid === connectingTo?.uid}
            onPress={() => press(item)}
          />
        )}
        refreshing={isRefreshing}
        refreshingText="Refreshing..."
        onRefresh={refresh}
        emptyText={'No ELD device found.\nPull down to refresh.'}
        header={
          <View style={styles.header}>
            {!isLandscape && status}
            <Text role="heading" style={styles.title}>
              SELECT YOUR DEVICE
            </Text>
          </View>
        }
      />
      <ConnectDialog
        connectFlow={connectFlow}
        onLeave={onBack}
        onVehicle={onVehicle}
        attempt={attempt}
      />
      <UpgradeError />
      {prompt}
    </Screen>
  )
}

/** Shows the connection, the module and its truck, and offers new firmware for the module. */
function Status({ attempt }: Pick<ReturnType<typeof useNotice>, 'attempt'>) {
  const dispatch = useAppDispatch()
  // Includes a module that is still connecting, because the status text is about that one as well.
  // The cells further down use only a connected module.
  const module = useAppSelector(state => state.device.connectedTo ?? state.device.connectingTo)
  const connected = useAppSelector(state => state.device.connectedTo)
  const status = useAppSelector(state => DeviceStatus._fromState(state.device))
  const vehicle = useAppSelector(state => state.vehicle)
  const canUpdate = status === DeviceStatus.UpdatePending
  // UpdatePending takes the place of Online as the status, so it has to count as online here.
  // Otherwise the text would lose its green colour as soon as an update is offered.
  const isOnline = canUpdate || status === DeviceStatus.Online

  // Returns the result of the second dispatch, so that attempt can notice if the upgrade fails.
  const update = () => {
    dispatch(clearToastNotificationsOfType(NotificationTypes.FirmwareUpdate))
    return dispatch(beginFirmwareUpgrade())
  }

  // The module's own VIN is used only if there is no vehicle at all; a vehicle without a VIN
  // doesn't fall back to it. Without a connected module, cells is null and the four cells show
  // '---'.
  const cells = connected && {
    vin: withoutMark((vehicle ?? connected).vin ?? ''),
    powerUnit: vehicle?.cmvPowerUnitNumber,
    type: connected.productName,
    firmware: connected.firmwareVersion,
  }
  return (
    <>
      <TitledBlock title="DEVICE STATUS" titleMarginBottom={4 * scaleFactor}>
        <View style={styles.status}>
          <Text style={[styles.statusText, isOnline && styles.online]}>
            {DeviceStatus._toConnectELDString(status, module)}
          </Text>
          {canUpdate && <View style={styles.badge} />}
        </View>
      </TitledBlock>
      {canUpdate && (
        <>
          <Text style={screenStyles.text}>
            There is a firmware update available for your device. You may perform the update at your
            convenience. Please shut off the engine before clicking the update button. This process
            will take about 3 minutes.
          </Text>
          <Button
            text="Update Your Device"
            width={180}
            borderRadius={18}
            onPress={() => attempt(update)}
          />
        </>
      )}
      <View style={styles.cells}>
        <Cell title="VIN #" value={cells?.vin} />
        <Cell title="CMV POWER UNIT #" value={cells?.powerUnit} />
      </View>
      <View style={styles.cells}>
        <Cell title="DEVICE TYPE" value={cells?.type} />
        <Cell title="FIRMWARE VERSION" value={cells?.firmware} />
      </View>
    </>
  )
}

/**
 * Uses || so that an empty string gets the dashes, just like a missing value.
 */
const Cell = ({ title, value }: { title: string; value?: string | null }) => (
  <View style={styles.cell}>
    <TitledBlock title={title}>
      <Text style={screenStyles.text}>{value || '---'}</Text>
    </TitledBlock>
  </View>
)

function Help({ onTroubleshoot }: { onTroubleshoot: () => unknown }) {
  const canUpdate = useAppSelector(
    ({ device }) => DeviceStatus._fromState(device) === DeviceStatus.UpdatePending,
  )
  // Status shows the update text and button under this same condition, so the driver sees either
  // those or the link to troubleshooting.
  if (canUpdate) return null
  return (
    <View>
      <Text style={screenStyles.text}>Can't find your device?</Text>
      <TextButton
        text="Troubleshooting Device Connection"
        {...linkButton}
        onPress={onTroubleshoot}
      />
    </View>
  )
}

/** Shows why a firmware upgrade failed, if it was running while the screen was open. */
function UpgradeError() {
  const isUpgrading = useAppSelector(state => state.device.fwUpgradeInProgress)
  const hasFailed = useAppSelector(state => state.device.fwUpgradeState === 'fail')
  const errorText = useAppSelector(state => state.device.fwUpgradeErrorMessage)
  // Remembers that an upgrade was seen running. Without it, a failure that an earlier upgrade left
  // in the store would open the modal as soon as the screen appears.
  const [hasBegun, setBegun] = useState(false)
  // React allows a component to set its own state while rendering and renders it again at once;
  // the check of hasBegun keeps this from looping. The flag outlasts the upgrade, so the modal
  // opens when the state turns to 'fail'. Dismissing resets only the flag, and the next upgrade
  // sets it again.
  if (isUpgrading && !hasBegun) setBegun(true)
  return (
    <ErrorModal
      visible={hasBegun && hasFailed}
      errorText={errorText ?? undefined}
      onButtonPress={() => setBegun(false)}
    />
  )
}

const getUid = ({ uid }: Device) => uid

const styles = StyleSheet.create({
  columns: { flexDirection: 'row' },
  half: { flex: 1 },
  header: { gap: 12 * scaleFactor },
  title: bold('smallerText', Colors.lightGrayTextColor),
  status: {
    alignSelf: 'flex-start',
    paddingVertical: 8 * scaleFactor,
    paddingHorizontal: 20 * scaleFactor,
    borderRadius: 6 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
  },
  statusText: bold('largeText'),
  online: { color: Colors.greenColor },
  badge: {
    position: 'absolute',
    top: 6 * scaleFactor,
    right: 8 * scaleFactor,
    width: 8 * scaleFactor,
    height: 8 * scaleFactor,
    borderRadius: 4 * scaleFactor,
    backgroundColor: Colors.redColor,
  },
  cells: { flexDirection: 'row', gap: 12 * scaleFactor },
  cell: { flex: 1 },
})
