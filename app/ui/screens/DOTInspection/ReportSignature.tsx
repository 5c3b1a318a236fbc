/*
 * Draws the driver's signature under the certification statement on a white panel, with the time
 * of signing below it.
 */
import { bold, Colors, scaleFactor, semibold } from 'app/ui/theme'
import { Image, StyleSheet, Text, View } from 'react-native'

interface ReportSignatureProps {
  /** The picture as a data URI. */
  image: string
  /**
   * Shown exactly as given, so the caller must format it.
   */
  signedAt: string
}

export const ReportSignature = ({ image, signedAt }: ReportSignatureProps) => (
  <View style={styles.block}>
    <View style={styles.paper}>
      <Text style={styles.statement}>I certify this log is true and correct.</Text>
      <Image
        source={{ uri: image }}
        aria-label="Signature of the driver"
        resizeMode="contain"
        style={styles.image}
      />
    </View>
    <Text style={styles.date}>{signedAt}</Text>
  </View>
)

/**
 * The image box has a fixed size and the picture is fitted inside it without distortion. At a
 * scale factor of 1, a picture of 420 by 75 is drawn at 210 by 37.5.
 */
const styles = StyleSheet.create({
  block: { alignItems: 'center', gap: 4 * scaleFactor, padding: 10 * scaleFactor },
  paper: {
    alignItems: 'center',
    padding: 10 * scaleFactor,
    borderRadius: 5 * scaleFactor,
    backgroundColor: Colors.pureWhiteColor,
  },
  statement: semibold('normalText', Colors.textColor),
  image: { width: 210 * scaleFactor, height: 75 * scaleFactor },
  date: bold('largeText'),
})
