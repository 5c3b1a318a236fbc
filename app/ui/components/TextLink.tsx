import { Colors, CommonStyles } from 'app/ui/theme'
import { StyleSheet, Text } from 'react-native'
import { openAddress } from './openAddress'

interface TextLinkProps {
  url: string
  children: string
}

/** Shows words within a text that open a web address. */
export function TextLink({ url, children }: TextLinkProps) {
  const open = () => openAddress(url)
  // In a browser, only buttons react to the Enter key automatically.
  const keys = { onKeyDown: ({ key }: { key: string }) => key === 'Enter' && open() }
  return (
    <Text {...keys} role="link" style={styles.link} onPress={open}>
      {children}
    </Text>
  )
}

const styles = StyleSheet.create({ link: { ...CommonStyles.sansBold, color: Colors.goldColor } })
