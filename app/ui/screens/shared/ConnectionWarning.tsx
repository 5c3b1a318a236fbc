import { Signal15IconRed } from 'app/ui/components/Icons'
import { ModalProxy } from 'app/ui/components/Modal'
import { PromptContent } from 'app/ui/components/PromptContent'
import { CommonStyles, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text } from 'react-native'

interface ConnectionWarningProps {
  visible: boolean
  onClose: () => void
}

const title = 'App cannot connect to server.'

/** The vehicles found are only those that the phone knows. */
export function ConnectionWarning({ visible, onClose }: ConnectionWarningProps) {
  return (
    <ModalProxy visible={visible} aria-label={title}>
      <PromptContent buttons={[{ text: 'CLOSE', onPress: onClose }]}>
        <Signal15IconRed />
        <Text style={[CommonStyles.sansBold, CommonStyles.errorModalText, styles.title]}>
          {title}
        </Text>
        <Text style={[CommonStyles.openSansFont, CommonStyles.errorModalText]}>
          The search result contains locally stored vehicle information only and no data from the
          server. Make sure you are connected to the Internet or have a strong cellular signal to be
          able to search for vehicles stored on the server.
        </Text>
      </PromptContent>
    </ModalProxy>
  )
}

const styles = StyleSheet.create({ title: { marginVertical: 10 * scaleFactor } })
