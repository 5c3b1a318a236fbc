/*
 * Lets the driver edit the hours of service rules in a form whose submit button sits outside it,
 * in the header. The shared form name connects the two: useSubmit gets it for the button, and
 * HOSRules gets it for the form.
 */
import { updateProfile } from 'app/actions/profile'
import { HOSRules } from 'app/ui/account/HOSRules'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'

const FORM = 'HOSRules'

interface ChangeHOSRulesProps {
  onCancel: () => unknown
  onUpdate: () => unknown
}

export function ChangeHOSRules({ onCancel, onUpdate }: ChangeHOSRulesProps) {
  const dispatch = useAppDispatch()
  const submit = useSubmit(FORM)
  // Without a user the header still appears, but the form is left out.
  const driver = useAppSelector(state => state.user)
  return (
    <FormScreen
      header={{
        left: cancelButton(onCancel),
        title: 'CHANGE HOURS OF\nSERVICE RULES',
        right: doneButton('UPDATE', submit),
      }}
    >
      {driver && (
        <HOSRules
          formName={FORM}
          HOSRules={driver}
          onSubmit={async values => {
            // The profile is saved first; if that fails, onUpdate is not called and the screen
            // stays open.
            await dispatch(updateProfile(values))
            await onUpdate()
          }}
        />
      )}
    </FormScreen>
  )
}
