/*
 * Draws a signature as a full-width picture of fixed height, scaled to fit without distortion, and
 * draws nothing if the signature is null or isn't an image data URI.
 */
import { scaleFactor } from 'app/ui/theme'
import { Image, StyleSheet } from 'react-native'

interface SignaturePictureProps {
  /** A data URI. Any other address is ignored. */
  signature: string | null
  'aria-label': string
}

export const SignaturePicture = ({ signature, 'aria-label': label }: SignaturePictureProps) =>
  signature?.startsWith('data:image/') && (
    <Image
      source={{ uri: signature }}
      accessible
      role="img"
      aria-label={label}
      resizeMode="contain"
      style={styles.picture}
    />
  )

const styles = StyleSheet.create({ picture: { width: '100%', height: 110 * scaleFactor } })
