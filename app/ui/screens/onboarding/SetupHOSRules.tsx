import { updateProfile } from 'app/actions/profile'
import { submitForm } from 'app/core/forms'
import { HOSRules } from 'app/ui/account/HOSRules'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { ScrollView } from 'react-native'
import { SetupStep } from './SetupStep'

const FORM = 'HOSRules'

interface SetupHOSRulesProps {
  onBack: () => unknown
  onFinish: () => unknown
}

export function SetupHOSRules({ onBack, onFinish }: SetupHOSRulesProps) {
  const dispatch = useAppDispatch()
  const driver = useAppSelector(state => state.user)
  return (
    <Screen
      header={{
        left: backButton(onBack),
        title: 'SET UP HOURS OF\nSERVICE RULES',
        right: doneButton('FINISH', () => dispatch(submitForm(FORM))),
      }}
    >
      <ScrollView contentContainerStyle={screenStyles.column}>
        <SetupStep step="rules" />
        {driver && (
          <HOSRules
            formName={FORM}
            HOSRules={driver}
            showEditableFieldsOnly
            onSubmit={async values => {
              await dispatch(updateProfile(values))
              await onFinish()
            }}
          />
        )}
      </ScrollView>
    </Screen>
  )
}
