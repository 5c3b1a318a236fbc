/*
 * Renders one signer's notes above the signature picture, with a footnote that has the name and
 * the date of signing.
 */
import { formatPattern } from 'app/core/time/pattern'
import type { DVIRSignature } from 'app/models/vehicleInspection/DVIRParts'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { SignaturePicture } from 'app/ui/screens/shared/signature/SignaturePicture'
import { Colors, plain, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

interface SignedRemarksProps {
  title: string
  signature: DVIRSignature
  timezone: string
}

/** Shows the remarks and the signature of someone who signed the report. */
export function SignedRemarks({ title, signature, timezone }: SignedRemarksProps) {
  const { firstName, lastName, notes, signatureData, time } = signature
  // Missing or empty parts are dropped before joining, so a signer with only a last name gets no
  // leading space.
  const name = [firstName, lastName].filter(Boolean).join(' ')
  // The calendar day depends on the time zone: 02:00 UTC is still the previous day in a zone six
  // hours behind. Without a time, the footnote ends after "signed".
  const date = time && formatPattern(time.toZonedDateTimeISO(timezone), 'M/D/YYYY')
  return (
    <TitledBlock title={title} titleMarginBottom={4 * scaleFactor}>
      <View style={styles.paper}>
        <Text style={styles.notes}>{notes}</Text>
        <SignaturePicture signature={signatureData} aria-label={`Signature of ${name}`} />
      </View>
      <Text style={styles.footnote}>{`${name}    signed ${date ?? ''}`}</Text>
    </TitledBlock>
  )
}

const styles = StyleSheet.create({
  paper: {
    minHeight: 140 * scaleFactor,
    padding: 8 * scaleFactor,
    borderRadius: 3 * scaleFactor,
    backgroundColor: Colors.pureWhiteColor,
  },
  notes: plain('normalText', Colors.textColor),
  footnote: { ...plain('smallText', Colors.lightGrayTextColor), marginTop: 4 * scaleFactor },
})
