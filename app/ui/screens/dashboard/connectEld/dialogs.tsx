/*
 * Provides the dialogs that ConnectDialog chooses from. Two of them fill the window and share
 * Dialog, which lays out a text, optional content and a bar of buttons; the error dialog looks up
 * its text in errorTexts. The question about a new module is built on PromptContent instead,
 * because it is shown in a modal that doesn't fill the screen. None of them keeps state: presses
 * go to the caller's callbacks, except that the permission block clears the scan error in the
 * store.
 */
import { clearBleDeviceScanError } from 'app/actions/device'
import { mayUseLocation } from 'app/actions/permissions'
import { Permissions } from 'app/models/profile/PermissionTypes'
import { BleEldError } from 'app/models/vehicle/BleEldError'
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import {
  AndroidSettingsIcon,
  BluetoothIcon,
  type IconElement,
  IOSSettingsIcon,
} from 'app/ui/components/Icons'
import { PromptContent } from 'app/ui/components/PromptContent'
import { Spacer } from 'app/ui/components/Spacer'
import { TextButton } from 'app/ui/components/TextButton'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { PermissionBlock } from 'app/ui/screens/shared/PermissionBlock'
import { linkButton, screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, CommonStyles, plain, Scaling, scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { Platform, ScrollView, StyleSheet, Text, View } from 'react-native'

/**
 * CANCEL is the only button, because the dialog needs none for success: once Bluetooth is on,
 * ConnectDialog no longer returns it. The steps are the same on both platforms, and only the
 * settings icon differs.
 */
export function BluetoothDisabledModal({ onDismiss }: { onDismiss: PressAction }) {
  return (
    <Dialog
      text={"Your bluetooth isn't enabled —\nplease enable it first!"}
      buttons={<DialogButton text="CANCEL" onPress={onDismiss} />}
    >
      <Step
        icon={Platform.OS === 'ios' ? <IOSSettingsIcon /> : <AndroidSettingsIcon />}
        text="1. Open Device Settings."
      />
      <Step icon={<BluetoothIcon />} text={'2. Select "Bluetooth" and make sure it is enabled.'} />
    </Dialog>
  )
}

interface DeviceErrorModalProps {
  /**
   * A value of BleEldError. The wider type string also admits values without a text of their own,
   * which get the default text.
   */
  errorType?: string
  /**
   * Appended directly to the text, so the caller has to include a separator. The scan error, for
   * example, passes a line break and the message in parentheses.
   */
  additionalErrorText?: string
  onDismiss: PressAction
  /** Continues in spite of the error. If missing, the driver can't do that. */
  onOverride?: PressAction
}

/** Shows what keeps the phone from connecting a module. */
export function DeviceErrorModal({
  errorType = BleEldError.Default,
  additionalErrorText = '',
  onDismiss,
  onOverride,
}: DeviceErrorModalProps) {
  const dispatch = useAppDispatch()
  // The permission block depends on the current permission as well as on the error, so it
  // disappears once location is allowed. Its onPress clears the scan error; as that error is what
  // makes ConnectDialog report the missing location, the dialog closes unless another problem is
  // found.
  const mayLocate = useAppSelector(mayUseLocation)
  return (
    <Dialog
      text={(errorTexts[errorType] ?? errorTexts[BleEldError.Default]) + additionalErrorText}
      buttons={
        <>
          <DialogButton text="CANCEL" onPress={onDismiss} />
          {onOverride && (
            <TextButton
              text="Continue anyway"
              {...linkButton}
              textStyle={[linkButton.textStyle, styles.centered]}
              onPress={onOverride}
            />
          )}
        </>
      }
    >
      {errorType === BleEldError.LocationError && !mayLocate && (
        <View style={styles.permission}>
          <PermissionBlock
            permissionName={Permissions.Location}
            settingsName="Location"
            onPress={() => dispatch(clearBleDeviceScanError())}
          />
        </View>
      )}
    </Dialog>
  )
}

interface ConnectNewDeviceConfirmationProps {
  /**
   * The placeholder name is used only if the whole device is left out, not if its displayName is
   * null.
   */
  device?: { displayName: string | null }
  /**
   * May be null while no carrier is known. The optional access in the text then leaves the name
   * blank instead of throwing.
   */
  carrierInfo: { name: string | null } | null
  onConnect: PressAction
  onCancel: PressAction
}

/** Asks the driver whether to register a new module for the carrier. */
export function ConnectNewDeviceConfirmation({
  device = { displayName: '*** Unknown Device ***' },
  carrierInfo,
  onConnect,
  onCancel,
}: ConnectNewDeviceConfirmationProps) {
  return (
    <PromptContent
      buttons={[
        { text: 'CANCEL', onPress: onCancel },
        { text: 'CONNECT', onPress: onConnect },
      ]}
    >
      <FontAwesomeIcon
        name="warning"
        size={Math.round(40 * scaleFactor)}
        color={Colors.yellowColor}
      />
      <Spacer height={10 * scaleFactor} />
      <Text style={[CommonStyles.openSansFont, CommonStyles.errorModalText]}>
        You are about to connect to a new ELD device,{' '}
        <Text style={CommonStyles.sansBold}>{device.displayName}</Text>, and register it under your
        carrier, <Text style={CommonStyles.sansBold}>{carrierInfo?.name}</Text>. Do you want to
        proceed?
      </Text>
    </PromptContent>
  )
}

interface DialogProps {
  text: string
  /**
   * Drawn below the text in the same scroll view, so long content scrolls along with it.
   */
  children?: ReactNode
  /**
   * Kept apart from children because the buttons are drawn outside the scroll view. That way, they
   * can be reached however long the text is.
   */
  buttons: ReactNode
}

/**
 * Shows a dialog that fills the window. If the window is too short, the text scrolls and the
 * buttons stay in place.
 */
function Dialog({ text, children, buttons }: DialogProps) {
  // The scroll view has flex 1 and the buttons have no flex, so the buttons take the height they
  // need and the scroll view gets the rest.
  return (
    <View style={styles.dialog}>
      <ScrollView style={styles.body} contentContainerStyle={styles.content}>
        <Text style={styles.text}>{text}</Text>
        {children}
      </ScrollView>
      <View style={styles.buttons}>{buttons}</View>
    </View>
  )
}

/**
 * The text has flex 1, so a long step wraps beside its icon instead of running past the edge.
 */
const Step = ({ icon, text }: { icon: IconElement; text: string }) => (
  <View style={styles.step}>
    {icon}
    <Text style={[screenStyles.text, styles.stepText]}>{text}</Text>
  </View>
)

/**
 * Gives the buttons of these dialogs one width and font size. Both come after the spread, so they
 * win over anything in props.
 */
const DialogButton = (props: { text: string; onPress: PressAction }) => (
  <Button
    {...props}
    width={29 * Scaling.commonSizes.size10}
    fontSize={Scaling.fontSizes.normalText}
  />
)

/**
 * DeviceErrorModal falls back to the entry for Default, so that one has to stay. As the keys are
 * typed as plain strings, the type check doesn't report an error value that has no text here; the
 * driver would then see the default text.
 */
const errorTexts: Record<string, string> = {
  [BleEldError.BleUnsupported]:
    'Your device does not have bluetooth —\nthe Korvanta module must be connected to your device via bluetooth',
  [BleEldError.BleResetting]: "Your device's bluetooth is resetting —\nplease check back later",
  [BleEldError.BleUnauthorized]:
    'This app is not authorized to access bluetooth — please grant permission under app settings',
  [BleEldError.BleUnknown]: 'Unknown error in accessing bluetooth',
  [BleEldError.LocationError]:
    'This device requires Location permission to be granted to the Korvanta app in order to connect to bluetooth devices.',
  [BleEldError.DeviceScanError]: 'Could not scan for bluetooth devices',
  [BleEldError.CarrierMismatch]:
    'This ELD device is registered under a different carrier from your account — please select another device',
  [BleEldError.ServerConnectionError]: 'Unable to connect to server',
  [BleEldError.NoEngineConnectionError]:
    "The ELD is not receiving data from the vehicle's engine. If the engine is not running, please start it now. This will help us verify your vehicle information.\n\nIf the engine is already running, turn it off and restart it.\n\nIf this problem persists contact Korvanta support for assistance.",
  [BleEldError.ManualSetupRequiredError]:
    'This ELD device has not yet been enabled for use with Korvanta. Please contact Korvanta for assistance.',
  [BleEldError.RejectedError]:
    'This ELD device can not be used. Please contact Korvanta for assistance.',
  [BleEldError.Default]: 'An error has occured with the bluetooth/ELD device',
}

/**
 * Later keys win, so the position of each spread matters. In content, the gap and flexGrow
 * override those of screenStyles.column, while in dialog the dark background is applied last.
 */
const styles = StyleSheet.create({
  dialog: { flex: 1, alignSelf: 'stretch', ...CommonStyles.darkBackground },
  body: { flex: 1 },
  content: { ...screenStyles.column, flexGrow: 1, gap: 24 * scaleFactor },
  text: { ...plain('largeText'), textAlign: 'center', paddingVertical: 14 * scaleFactor },
  permission: { alignSelf: 'center' },
  step: { flexDirection: 'row', alignItems: 'center', gap: 12 * scaleFactor },
  stepText: { flex: 1 },
  buttons: { alignItems: 'center', gap: 12 * scaleFactor, padding: 14 * scaleFactor },
  centered: { textAlign: 'center' },
})
