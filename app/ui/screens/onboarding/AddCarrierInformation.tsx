import { updateCarrier } from 'app/actions/profile'
import { submitForm } from 'app/core/forms'
import { CarrierInformation } from 'app/ui/components/CarrierInformation'
import { backButton, continueButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Keyboard } from 'react-native'
import { SetupStep } from './SetupStep'

const FORM = 'carrierInformation'

interface AddCarrierInformationProps {
  onBack: () => unknown
  onContinue: () => unknown
}

export function AddCarrierInformation({ onBack, onContinue }: AddCarrierInformationProps) {
  const dispatch = useAppDispatch()
  const carrier = useAppSelector(state => state.carrier)

  const submit = () => {
    Keyboard.dismiss()
    return dispatch(submitForm(FORM))
  }

  return (
    <Screen
      header={{
        left: backButton(onBack),
        title: 'ADD CARRIER\nINFORMATION',
        right: continueButton(submit),
      }}
      avoidKeyboard
      viewProps={{ contentContainerStyle: screenStyles.column }}
    >
      <SetupStep step="carrier" />
      <CarrierInformation
        formName={FORM}
        initialSetup
        editable
        carrierInfo={carrier}
        onSubmit={async values => {
          await dispatch(updateCarrier(values))
          await onContinue()
        }}
      />
    </Screen>
  )
}
