import { updateProfile } from 'app/actions/profile'
import { submitForm } from 'app/core/forms'
import { HOSRules } from 'app/ui/account/HOSRules'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { ScrollView } from 'react-native'

const FORM = 'HOSRules'

interface ChangeHOSRulesProps {
  onCancel: () => unknown
  onUpdate: () => unknown
}

export function ChangeHOSRules({ onCancel, onUpdate }: ChangeHOSRulesProps) {
  const dispatch = useAppDispatch()
  const driver = useAppSelector(state => state.user)
  return (
    <Screen
      header={{
        left: cancelButton(onCancel),
        title: 'CHANGE HOURS OF\nSERVICE RULES',
        right: doneButton('UPDATE', () => dispatch(submitForm(FORM))),
      }}
    >
      <ScrollView contentContainerStyle={screenStyles.column}>
        {driver && (
          <HOSRules
            formName={FORM}
            HOSRules={driver}
            onSubmit={async values => {
              await dispatch(updateProfile(values))
              await onUpdate()
            }}
          />
        )}
      </ScrollView>
    </Screen>
  )
}
