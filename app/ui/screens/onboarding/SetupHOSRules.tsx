/*
 * Saves the hours of service rules that a driver enters as the last step of the setup. FINISH in
 * the header and the form below it are tied together by one form name, so the button outside the
 * form can submit it. The submitted values go to the profile update first and then control passes
 * to `onFinish`.
 */
import { updateProfile } from 'app/actions/profile'
import { HOSRules } from 'app/ui/account/HOSRules'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { SetupStep } from './SetupStep'

const FORM = 'HOSRules'

interface SetupHOSRulesProps {
  onBack: () => unknown
  onFinish: () => unknown
}

export function SetupHOSRules({ onBack, onFinish }: SetupHOSRulesProps) {
  const dispatch = useAppDispatch()
  const submit = useSubmit(FORM)
  // The form is left out while the store has no user, because it takes its initial rules from
  // there.
  const driver = useAppSelector(state => state.user)
  return (
    <FormScreen
      header={{
        left: backButton(onBack),
        title: 'SET UP HOURS OF\nSERVICE RULES',
        right: doneButton('FINISH', submit),
      }}
    >
      <SetupStep step="rules" />
      {driver && (
        <HOSRules
          formName={FORM}
          HOSRules={driver}
          showEditableFieldsOnly
          onSubmit={async values => {
            // The order matters: if the update rejects, `onFinish` is not called.
            await dispatch(updateProfile(values))
            await onFinish()
          }}
        />
      )}
    </FormScreen>
  )
}
