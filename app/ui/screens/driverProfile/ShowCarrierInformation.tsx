import { updateCarrier } from 'app/actions/profile'
import { Carrier } from 'app/models/ModelRegistry'
import { CarrierInformation } from 'app/ui/account/CarrierInformation'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useLongForm } from 'app/ui/forms/useLongForm'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'

const FORM = 'carrierInformation'

interface ShowCarrierInformationProps {
  onBack: () => unknown
  onUpdate: () => unknown
}

/** Only drivers without a back-end account look after the carrier's data themselves. */
export function ShowCarrierInformation({ onBack, onUpdate }: ShowCarrierInformationProps) {
  const dispatch = useAppDispatch()
  const { bodyRef, submit } = useLongForm(FORM)
  const editable = useAppSelector(state => state.user?.isELogging ?? false)
  const carrier = useAppSelector(state => state.carrier)

  return (
    <Screen
      header={{
        left: backButton(onBack),
        title: 'CARRIER\nINFORMATION',
        right: editable && doneButton('UPDATE', submit),
      }}
      avoidKeyboard
      bodyRef={bodyRef}
      viewProps={{ contentContainerStyle: screenStyles.column }}
    >
      <CarrierInformation
        formName={FORM}
        initialSetup={false}
        editable={editable}
        carrierInfo={carrier ?? new Carrier()}
        onSubmit={async values => {
          await dispatch(updateCarrier(values))
          await onUpdate()
        }}
      />
    </Screen>
  )
}
