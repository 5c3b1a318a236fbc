/*
 * Lets the driver edit the personal data in a form whose submit button sits in the screen's
 * header. The form gets the user from the store, and its handler saves the values and the picture
 * before it reports the update.
 */
import { saveDriverInformation } from 'app/actions/profile'
import { DriverInformation } from 'app/ui/account/DriverInformation'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'

/**
 * Links the header's UPDATE button to the form below; both must use the same name.
 */
const FORM = 'editDriverInformation'

interface EditDriverInformationProps {
  onBack: () => unknown
  onUpdate: () => unknown
}

export function EditDriverInformation({ onBack, onUpdate }: EditDriverInformationProps) {
  const dispatch = useAppDispatch()
  const submit = useSubmit(FORM)
  const driver = useAppSelector(state => state.user)

  return (
    <FormScreen
      header={{
        left: backButton(onBack),
        title: 'EDIT DRIVER\nINFORMATION',
        right: doneButton('UPDATE', submit),
      }}
    >
      {driver && (
        <DriverInformation
          formName={FORM}
          initialSetup={false}
          driverInfo={driver}
          onSubmit={async (values, avatarPath) => {
            // Leaving must wait for the save. If the save fails, onUpdate isn't called and the
            // form stays open.
            await dispatch(saveDriverInformation(values, avatarPath))
            await onUpdate()
          }}
        />
      )}
    </FormScreen>
  )
}
