import { SystemInfo } from 'app/core/SystemInfo'
import { useAppSelector } from 'app/ui/hooks/store'
import { Colors, plain } from 'app/ui/theme'
import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native'

/**
 * Shows the app's version and the installation ID, which support asks for if something is wrong.
 */
export function AppVersion({ style }: { style?: StyleProp<TextStyle> }) {
  const installId = useAppSelector(state => state.app.appInstall?.installId)
  const version = `v${SystemInfo.appVersion} (${SystemInfo.appBuildNumber})`
  return (
    <Text selectable style={[styles.text, style]}>
      {installId ? `${version}/ ${installId}` : version}
    </Text>
  )
}

const styles = StyleSheet.create({
  text: plain('smallerText10', Colors.offWhiteColor),
})
