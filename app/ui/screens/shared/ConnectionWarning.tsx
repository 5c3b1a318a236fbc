/*
 * Shows a modal with an icon, a fixed title and the caller's text. It keeps no state: the caller
 * decides through `visible` when it appears, and CLOSE only calls `onClose`.
 */
import { Signal15IconRed } from 'app/ui/components/Icons'
import { ModalProxy } from 'app/ui/components/Modal'
import { PromptContent } from 'app/ui/components/PromptContent'
import { CommonStyles, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text } from 'react-native'

interface ConnectionWarningProps {
  visible: boolean
  /**
   * Has to make the caller pass `visible` as false, because nothing in here hides the prompt.
   */
  onClose: () => void
  /** Says what the driver can still do without the server. */
  text: string
}

/**
 * Used twice, as the modal's accessible label and as its visible heading, so both stay the same.
 */
const title = 'App cannot connect to server.'

/** Warns the driver that a search couldn't reach the backend. */
export function ConnectionWarning({ visible, onClose, text }: ConnectionWarningProps) {
  return (
    <ModalProxy visible={visible} aria-label={title}>
      <PromptContent buttons={[{ text: 'CLOSE', onPress: onClose }]}>
        <Signal15IconRed />
        <Text style={[CommonStyles.sansBold, CommonStyles.errorModalText, styles.title]}>
          {title}
        </Text>
        <Text style={[CommonStyles.openSansFont, CommonStyles.errorModalText]}>{text}</Text>
      </PromptContent>
    </ModalProxy>
  )
}

const styles = StyleSheet.create({ title: { marginVertical: 10 * scaleFactor } })
