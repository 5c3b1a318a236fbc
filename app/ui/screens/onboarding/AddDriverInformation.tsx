/*
 * Shows the setup step in which the driver's details are entered. The header's button submits the
 * form by its name, and the values are saved together with the picture's path before the setup
 * goes on. While the store has no user, the form is left out.
 */
import { saveDriverInformation } from 'app/actions/profile'
import { DriverInformation } from 'app/ui/account/DriverInformation'
import { cancelButton, continueButton } from 'app/ui/components/headerButtons'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { SetupStep } from './SetupStep'

/**
 * Shared by `useSubmit` and the form, which it connects.
 */
const FORM = 'addDriverInformation'

interface AddDriverInformationProps {
  onCancel: () => unknown
  onContinue: () => unknown
}

export function AddDriverInformation({ onCancel, onContinue }: AddDriverInformationProps) {
  const dispatch = useAppDispatch()
  const submit = useSubmit(FORM)
  const driver = useAppSelector(state => state.user)

  return (
    <FormScreen
      header={{
        left: cancelButton(onCancel),
        title: 'ADD DRIVER\nINFORMATION',
        right: continueButton(submit),
      }}
    >
      <SetupStep step="driver" />
      {driver && (
        <DriverInformation
          formName={FORM}
          initialSetup
          driverInfo={driver}
          onSubmit={async (values, avatarPath) => {
            // Awaited first, so that a failure to save keeps the driver on this step.
            await dispatch(saveDriverInformation(values, avatarPath))
            await onContinue()
          }}
        />
      )}
    </FormScreen>
  )
}
