/*
 * Reads the map's error message from the store and turns it into text. For missing permissions it
 * adds the list in which the driver can grant them.
 */
import { useAppSelector } from 'app/ui/hooks/store'
import { scaleFactor } from 'app/ui/theme'
import { ScrollView, StyleSheet, Text } from 'react-native'
import { PermissionsList } from './PermissionsList'
import { screenStyles } from './styles'

/** Shows why the map can't be displayed, in its place. */
export function MapErrorView() {
  const message = useAppSelector(state => state.mapping.hasError?.message)
  // The message doubles as a code. Exactly 'permissions' selects the fixed sentence and the list,
  // while another message, such as 'timeout', is shown word for word after the colon.
  const needsPermissions = message === 'permissions'
  return (
    <ScrollView contentContainerStyle={styles.content}>
      <Text style={screenStyles.centeredText}>
        {needsPermissions
          ? 'Permissions are required to use the map.'
          : `Problem encountered loading the map: ${message}`}
      </Text>
      {needsPermissions && <PermissionsList hideGranted />}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  content: { ...screenStyles.column, flexGrow: 1, justifyContent: 'center', gap: 20 * scaleFactor },
})
