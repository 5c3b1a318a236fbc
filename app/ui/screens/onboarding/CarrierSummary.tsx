/*
 * Presents the carrier from the store for confirmation, and leads the driver away if there is none
 * when the screen opens. The header follows the same value: CONFIRM with a carrier, a back button
 * without one.
 */
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { useEffect, useEffectEvent } from 'react'
import { ScrollView, Text } from 'react-native'
import { CarrierRow } from './CarrierRow'

interface CarrierSummaryProps {
  onConfirm: () => unknown
  /** Called if there is no carrier to show, although one should have accepted the driver. */
  onNoCarrier: () => unknown
}

/** Shows the carrier that has accepted the driver. */
export function CarrierSummary({ onConfirm, onNoCarrier }: CarrierSummaryProps) {
  const carrier = useAppSelector(state => state.carrier)
  const { prompt, attempt } = useNotice()

  // Shared by the automatic exit and the back button, so the driver can try again by hand if the
  // first attempt didn't leave the screen.
  const goBack = () => attempt(onNoCarrier)
  const open = useEffectEvent(() => {
    if (!carrier) void goBack()
  })
  // The empty dependency list ties this to mounting. A carrier that disappears later doesn't
  // navigate away, but makes the back button appear.
  useEffect(() => open(), [])

  return (
    <Screen
      header={{
        left: !carrier && backButton(goBack),
        title: 'CARRIER\nINFORMATION',
        right: carrier !== null && doneButton('CONFIRM', onConfirm),
      }}
    >
      {carrier && (
        <ScrollView contentContainerStyle={screenStyles.column}>
          <Text style={screenStyles.text}>
            The carrier listed below has approved your request to join. Please continue on.
          </Text>
          <CarrierRow carrier={carrier} isSelected />
        </ScrollView>
      )}
      {prompt}
    </Screen>
  )
}
