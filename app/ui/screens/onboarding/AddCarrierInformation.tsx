/*
 * Shows the setup step in which the carrier's details are entered. The header's button submits the
 * form by its name, and the form's values are then saved before the setup goes on. Without a
 * carrier in the store, the form starts from an empty `Carrier`.
 */
import { updateCarrier } from 'app/actions/profile'
import { Carrier } from 'app/models/ModelRegistry'
import { CarrierInformation } from 'app/ui/account/CarrierInformation'
import { backButton, continueButton } from 'app/ui/components/headerButtons'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { SetupStep } from './SetupStep'

/**
 * `useSubmit` and the form must get the same name, or the button wouldn't reach the form.
 */
const FORM = 'carrierInformation'

interface AddCarrierInformationProps {
  onBack: () => unknown
  onContinue: () => unknown
}

export function AddCarrierInformation({ onBack, onContinue }: AddCarrierInformationProps) {
  const dispatch = useAppDispatch()
  const submit = useSubmit(FORM)
  const carrier = useAppSelector(state => state.carrier)

  return (
    <FormScreen
      header={{
        left: backButton(onBack),
        title: 'ADD CARRIER\nINFORMATION',
        right: continueButton(submit),
      }}
    >
      <SetupStep step="carrier" />
      <CarrierInformation
        formName={FORM}
        initialSetup
        editable
        carrierInfo={carrier ?? new Carrier()}
        onSubmit={async values => {
          // If saving throws, `onContinue` isn't called and the driver stays on this step.
          await dispatch(updateCarrier(values))
          await onContinue()
        }}
      />
    </FormScreen>
  )
}
