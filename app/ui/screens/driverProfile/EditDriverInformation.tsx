import { saveDriverInformation } from 'app/actions/profile'
import { DriverInformation } from 'app/ui/account/DriverInformation'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useLongForm } from 'app/ui/forms/useLongForm'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'

const FORM = 'editDriverInformation'

interface EditDriverInformationProps {
  onBack: () => unknown
  onUpdate: () => unknown
}

export function EditDriverInformation({ onBack, onUpdate }: EditDriverInformationProps) {
  const dispatch = useAppDispatch()
  const { bodyRef, submit } = useLongForm(FORM)
  const driver = useAppSelector(state => state.user)

  return (
    <Screen
      header={{
        left: backButton(onBack),
        title: 'EDIT DRIVER\nINFORMATION',
        right: doneButton('UPDATE', submit),
      }}
      avoidKeyboard
      bodyRef={bodyRef}
      viewProps={{ contentContainerStyle: screenStyles.column }}
    >
      {driver && (
        <DriverInformation
          formName={FORM}
          initialSetup={false}
          driverInfo={driver}
          onSubmit={async (values, avatarPath) => {
            await dispatch(saveDriverInformation(values, avatarPath))
            await onUpdate()
          }}
        />
      )}
    </Screen>
  )
}
