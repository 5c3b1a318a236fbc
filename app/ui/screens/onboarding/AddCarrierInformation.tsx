import { updateCarrier } from 'app/actions/profile'
import { Carrier } from 'app/models/ModelRegistry'
import { CarrierInformation } from 'app/ui/account/CarrierInformation'
import { backButton, continueButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useLongForm } from 'app/ui/forms/useLongForm'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { SetupStep } from './SetupStep'

const FORM = 'carrierInformation'

interface AddCarrierInformationProps {
  onBack: () => unknown
  onContinue: () => unknown
}

export function AddCarrierInformation({ onBack, onContinue }: AddCarrierInformationProps) {
  const dispatch = useAppDispatch()
  const { bodyRef, submit } = useLongForm(FORM)
  const carrier = useAppSelector(state => state.carrier)

  return (
    <Screen
      header={{
        left: backButton(onBack),
        title: 'ADD CARRIER\nINFORMATION',
        right: continueButton(submit),
      }}
      avoidKeyboard
      bodyRef={bodyRef}
      viewProps={{ contentContainerStyle: screenStyles.column }}
    >
      <SetupStep step="carrier" />
      <CarrierInformation
        formName={FORM}
        initialSetup
        editable
        carrierInfo={carrier ?? new Carrier()}
        onSubmit={async values => {
          await dispatch(updateCarrier(values))
          await onContinue()
        }}
      />
    </Screen>
  )
}
