import { goToPermissionsSettings, requestPermission } from 'app/actions/permissions'
import { type Permission, PermissionStates } from 'app/models/profile/PermissionTypes'
import { permissions } from 'app/platform/permissions'
import { Button } from 'app/ui/components/Button'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { bold, Colors, Scaling, scaleFactor } from 'app/ui/theme'
import { Platform, StyleSheet, Text, View } from 'react-native'
import { screenStyles } from './styles'

const { NotSet, Granted, Rejected, Restricted } = PermissionStates

export interface PermissionBlockProps {
  permissionName: Permission
  permissionTitle?: string
  /** Explains what the app needs the permission for. */
  permissionText?: string
  /** What the driver has to turn on in the system settings. */
  settingsName?: string
  /** Called after the button has requested the permission or opened the settings. */
  onPress?: () => unknown
}

/** Shows one of the phone's permissions, with a button for granting it. */
export function PermissionBlock(props: PermissionBlockProps) {
  const { permissionName, permissionTitle, permissionText, settingsName, onPress } = props
  const dispatch = useAppDispatch()
  const state = useAppSelector(({ permissions }) => permissions[permissionName] ?? NotSet)
  // Only suggest reloading the page to drivers who are logged in. During a login, reloading would
  // end it, and GRANTED appears automatically.
  const isLoggedIn = useAppSelector(({ user }) => user?.isLoggedIn)
  const caption = captions[state]
  const setting = settingsName ?? 'it'
  const isLeftToBrowser = state === Rejected && !permissions.hasSettings

  const press = async () => {
    if (state === Rejected) await dispatch(goToPermissionsSettings())
    else dispatch(requestPermission(permissionName))
    await onPress?.()
  }

  return (
    <View style={styles.block}>
      {permissionTitle && <Text style={styles.title}>{permissionTitle}</Text>}
      {permissionText && <Text style={screenStyles.text}>{permissionText}</Text>}
      {isLeftToBrowser ? (
        <Text style={screenStyles.hint}>
          Your browser blocks this. Tap the symbol beside the address of this page
          {isLoggedIn ? `, allow ${setting}, and load the page again.` : ` and allow ${setting}.`}
        </Text>
      ) : (
        <Button
          text={caption}
          aria-label={permissionTitle && `${caption}, ${permissionTitle}`}
          width={200 * scaleFactor}
          height={44 * scaleFactor}
          fontSize={Scaling.fontSizes.normalText}
          {...(state === Granted && grantedColors)}
          disabled={state === Granted}
          onPress={press}
        />
      )}
      {settingsName && state === Rejected && !isLeftToBrowser && (
        <Text style={screenStyles.hint}>
          Tap this button to open system settings, then select {settingsPath}
          {settingsName}.
        </Text>
      )}
    </View>
  )
}

const captions = {
  [NotSet]: 'ALLOW',
  [Granted]: 'GRANTED',
  [Rejected]: 'OPEN SETTINGS',
  [Restricted]: 'RESTRICTED',
}
const settingsPath = Platform.OS === 'ios' ? '' : 'Permissions, and turn on '

const grantedColors = { bgColor: Colors.offWhiteSemiTransColor, textColor: Colors.whiteColor }

const styles = StyleSheet.create({
  block: { alignSelf: 'stretch', alignItems: 'flex-start', gap: 10 * scaleFactor },
  title: bold('largeText'),
})
