import { updateCarrier } from 'app/actions/profile'
import { submitForm } from 'app/core/forms'
import { CarrierInformation } from 'app/ui/components/CarrierInformation'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Keyboard } from 'react-native'

const FORM = 'carrierInformation'

export interface ShowCarrierInformationProps {
  onBack: () => unknown
  onUpdate: () => unknown
}

/** Only drivers without a back-end account look after the carrier's data themselves. */
export function ShowCarrierInformation({ onBack, onUpdate }: ShowCarrierInformationProps) {
  const dispatch = useAppDispatch()
  const editable = useAppSelector(state => state.user?.isELogging ?? false)
  const carrier = useAppSelector(state => state.carrier)

  const submit = () => {
    Keyboard.dismiss()
    return dispatch(submitForm(FORM))
  }

  return (
    <Screen
      header={{
        left: backButton(onBack),
        title: 'CARRIER\nINFORMATION',
        right: editable && doneButton('UPDATE', submit),
      }}
      avoidKeyboard
      viewProps={{ contentContainerStyle: screenStyles.column }}
    >
      <CarrierInformation
        formName={FORM}
        initialSetup={false}
        editable={editable}
        carrierInfo={carrier}
        onSubmit={async values => {
          await dispatch(updateCarrier(values))
          await onUpdate()
        }}
      />
    </Screen>
  )
}
