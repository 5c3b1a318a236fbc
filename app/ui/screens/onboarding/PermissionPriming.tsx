/*
 * Shows the list of permissions as the last onboarding step, with DONE as the only header button.
 */
import { doneButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useNotice } from 'app/ui/components/useNotice'
import { PermissionsList } from 'app/ui/screens/shared/PermissionsList'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { scaleFactor } from 'app/ui/theme'
import { ScrollView } from 'react-native'

interface PermissionPrimingProps {
  onDone: () => unknown
}

/** Explains why the phone is about to ask for permissions. The driver can grant them later. */
export function PermissionPriming({ onDone }: PermissionPrimingProps) {
  // Finishing runs through attempt. The prompt from the same hook must stay rendered below, or its
  // notices could not appear.
  const { prompt, attempt } = useNotice()
  return (
    <Screen
      header={{
        title: 'WE NEED YOUR\nPERMISSION',
        right: doneButton('DONE', () => attempt(onDone)),
      }}
    >
      <ScrollView
        contentContainerStyle={[screenStyles.column, { paddingVertical: 30 * scaleFactor }]}
      >
        <PermissionsList />
      </ScrollView>
      {prompt}
    </Screen>
  )
}
