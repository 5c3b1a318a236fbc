import { saveDriverInformation } from 'app/actions/profile'
import { DriverInformation } from 'app/ui/account/DriverInformation'
import { cancelButton, continueButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useLongForm } from 'app/ui/forms/useLongForm'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { SetupStep } from './SetupStep'

const FORM = 'addDriverInformation'

interface AddDriverInformationProps {
  onCancel: () => unknown
  onContinue: () => unknown
}

export function AddDriverInformation({ onCancel, onContinue }: AddDriverInformationProps) {
  const dispatch = useAppDispatch()
  const { bodyRef, submit } = useLongForm(FORM)
  const driver = useAppSelector(state => state.user)

  return (
    <Screen
      header={{
        left: cancelButton(onCancel),
        title: 'ADD DRIVER\nINFORMATION',
        right: continueButton(submit),
      }}
      avoidKeyboard
      bodyRef={bodyRef}
      viewProps={{ contentContainerStyle: screenStyles.column }}
    >
      <SetupStep step="driver" />
      {driver && (
        <DriverInformation
          formName={FORM}
          initialSetup
          driverInfo={driver}
          onSubmit={async (values, avatarPath) => {
            await dispatch(saveDriverInformation(values, avatarPath))
            await onContinue()
          }}
        />
      )}
    </Screen>
  )
}
