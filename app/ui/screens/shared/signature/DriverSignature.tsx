/*
 * Draws a titled block with the driver's current signature above a button for drawing one. A null
 * signature leaves out the picture and turns the button's text into ADD A SIGNATURE. The title
 * stays with the block while the other props go to the button, so disabling it still leaves the
 * picture visible.
 */
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { WideButton } from 'app/ui/screens/shared/WideButton'
import { Colors, scaleFactor, semibold } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { SignaturePicture } from './SignaturePicture'
import { useDriverSignature } from './useDriverSignature'

interface DriverSignatureProps {
  title: string
  disabled?: boolean
  /** Opens the screen for drawing a signature. */
  onPress: PressAction
}

/** Shows the signature that the driver is going to use, and lets the driver change it. */
export function DriverSignature({ title, ...button }: DriverSignatureProps) {
  const { signature, isSaved } = useDriverSignature()
  return (
    <TitledBlock title={title} titleMarginBottom={4 * scaleFactor}>
      {signature !== null && (
        <View style={styles.paper}>
          {isSaved && <Text style={styles.saved}>Saved Signature</Text>}
          <SignaturePicture signature={signature} aria-label="Your signature" />
        </View>
      )}
      <WideButton
        {...button}
        isOutlined
        text={signature === null ? 'ADD A SIGNATURE' : 'EDIT SIGNATURE'}
        rightIcon={signatureIcon}
      />
    </TitledBlock>
  )
}

/**
 * Defined below the component that uses it, which works because it is only read during rendering,
 * after the module has loaded.
 */
export const signatureIcon = <FontAwesomeIcon name="hand-o-up" size={18 * scaleFactor} />

const styles = StyleSheet.create({
  paper: {
    marginBottom: 10 * scaleFactor,
    padding: 6 * scaleFactor,
    borderRadius: 3 * scaleFactor,
    backgroundColor: Colors.pureWhiteColor,
  },
  saved: semibold('smallText', Colors.grayTextColor),
})
