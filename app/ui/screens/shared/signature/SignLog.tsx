/*
 * Certifies a daily log after checking that it is still the one the driver looked at and that a
 * vehicle is known. The log is remembered when the screen opens and compared with the store's when
 * AGREE is pressed. Signature and vehicle are chosen elsewhere, through the callbacks, and come
 * back by way of the store. The screen is only left through onAgree once the certification has
 * finished.
 */
import { certifyDailyLog } from 'app/actions/eld'
import type { LogRoutes } from 'app/actions/ui/routes'
import { signedFieldNames } from 'app/models/log/DailyLog'
import type { DailyLog } from 'app/models/ModelRegistry'
import type { State } from 'app/types'
import { cancelButton } from 'app/ui/components/headerButtons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useNotice } from 'app/ui/components/useNotice'
import { useWindowShape } from 'app/ui/hooks/dimensions'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { VehicleField } from 'app/ui/screens/shared/VehicleField'
import { WideButton } from 'app/ui/screens/shared/WideButton'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { shallowEqual, useStore } from 'react-redux'
import { DriverSignature } from './DriverSignature'
import { findSigningVehicle } from './findSigningVehicle'
import { useDriverSignature } from './useDriverSignature'

const VEHICLE_MISSING =
  'A vehicle is required to sign the daily log. Click the VEHICLE field to select an existing vehicle. If there is no existing vehicle yet, go back to the dashboard screen and connect a vehicle to the app via the ELD device to add one.'

const LOG_CHANGED =
  'The daily log has changed since you looked it over. Please review it again before you sign it.'

interface SignLogProps extends RouteParams<LogRoutes, 'SignLog'> {
  onCancel: () => unknown
  onAgree: () => unknown
  onVehicle: () => unknown
  onSignature: () => unknown
}

/** Lets the driver certify one day's log, with the saved signature or a newly drawn one. */
export function SignLog({ logDate, onCancel, onAgree, onVehicle, onSignature }: SignLogProps) {
  const store = useStore<State>()
  const dispatch = useAppDispatch()
  const { isLandscape, isSmallScreen } = useWindowShape()
  const { prompt, showNotice, attempt } = useNotice()
  const isSigned = useAppSelector(({ dailyLogs }) => dailyLogs.byDate[logDate]?.isSigned ?? false)
  const mustPick = useAppSelector(state => findSigningVehicle(state, logDate).mustBePicked)
  // Selects a single value, because a selector that returns a newly built object would redraw the
  // screen after every change in the store.
  const powerUnitNumber = useAppSelector(
    state => findSigningVehicle(state, logDate).powerUnitNumber,
  )
  const { signature } = useDriverSignature()
  // Governs NOT READY as well as AGREE, so without a signature the driver leaves through the
  // header's cancel button.
  const canSign = signature !== null && !isSigned

  // The initializer only runs on the first render, so this remains the log as it was when the
  // screen opened.
  const [reviewed] = useState(() => store.getState().dailyLogs.byDate[logDate])

  const agree = async () => {
    // Reads the store at the time of the press, so changes that haven't been drawn yet count too.
    const log = store.getState().dailyLogs.byDate[logDate]
    // Compares the two lists entry by entry, so a replaced value or one additional event is enough
    // to send the driver back.
    if (!shallowEqual(listStatements(reviewed), listStatements(log))) {
      return showNotice({ text: LOG_CHANGED, buttonText: 'BACK', onClose: onCancel })
    }
    // Determined anew, so that the vehicle that is checked is also the one that is certified.
    const choice = findSigningVehicle(store.getState(), logDate)
    if (choice.powerUnitNumber === null) return showNotice({ text: VEHICLE_MISSING })
    // The signature can't be null here, because AGREE is disabled without one.
    await dispatch(certifyDailyLog(logDate, signature!, choice))
    // Comes after the await, so a failed certification doesn't leave the screen.
    onAgree()
  }

  // Only a small screen in landscape puts the buttons beside the signature, which then takes 60%
  // of the width.
  const isWide = isLandscape && isSmallScreen
  return (
    <FormScreen header={{ left: cancelButton(onCancel), title: 'SIGN LOG' }}>
      <Text style={screenStyles.text}>
        I hereby certify that my data entries and my record of duty status for this 24-hour period
        are true and correct.
      </Text>
      {mustPick && (
        <TitledBlock title="VEHICLE">
          <VehicleField powerUnitNumber={powerUnitNumber} isConnected={false} onPress={onVehicle} />
        </TitledBlock>
      )}
      <View style={isWide ? styles.row : styles.stack}>
        <View style={isWide && styles.signature}>
          <DriverSignature title="DRIVER'S SIGNATURE" disabled={isSigned} onPress={onSignature} />
        </View>
        <View style={[styles.buttons, isWide && styles.besides]}>
          <WideButton text="AGREE" disabled={!canSign} onPress={() => attempt(agree)} />
          <WideButton
            text="NOT READY"
            bgColor={Colors.listItemColors.background}
            textColor={Colors.whiteColor}
            disabled={!canSign}
            onPress={onCancel}
          />
        </View>
      </View>
      {prompt}
    </FormScreen>
  )
}

/** Returns everything that the driver certifies. */
const listStatements = (log: DailyLog | undefined) =>
  log && [...signedFieldNames.map(name => log[name]), ...log.activeEldEvents]

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 14 * scaleFactor },
  stack: { gap: 24 * scaleFactor },
  signature: { width: '60%' },
  buttons: { gap: 10 * scaleFactor },
  besides: { flex: 1 },
})
