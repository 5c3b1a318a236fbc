/*
 * Shows the carrier's data in a form and saves it if the driver may edit it. One flag controls
 * both the fields and the UPDATE button in the header, so a read-only form has no way to submit
 * from there. Without a carrier, the form starts from an empty model.
 */
import { updateCarrier } from 'app/actions/profile'
import { Carrier } from 'app/models/ModelRegistry'
import { CarrierInformation } from 'app/ui/account/CarrierInformation'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'

const FORM = 'carrierInformation'

interface ShowCarrierInformationProps {
  onBack: () => unknown
  onUpdate: () => unknown
}

/** Shows the carrier's data. Only drivers without a backend account can edit it. */
export function ShowCarrierInformation({ onBack, onUpdate }: ShowCarrierInformationProps) {
  const dispatch = useAppDispatch()
  const submit = useSubmit(FORM)
  // False while there is no user, so the data is read-only in that case.
  const editable = useAppSelector(state => state.user?.isELogging ?? false)
  const carrier = useAppSelector(state => state.carrier)

  return (
    <FormScreen
      header={{
        left: backButton(onBack),
        title: 'CARRIER\nINFORMATION',
        right: editable && doneButton('UPDATE', submit),
      }}
    >
      <CarrierInformation
        formName={FORM}
        initialSetup={false}
        editable={editable}
        carrierInfo={carrier ?? new Carrier()}
        onSubmit={async values => {
          // The screen is left only after the save has succeeded; an error skips onUpdate.
          await dispatch(updateCarrier(values))
          await onUpdate()
        }}
      />
    </FormScreen>
  )
}
