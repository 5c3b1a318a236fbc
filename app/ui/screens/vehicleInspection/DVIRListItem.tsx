/*
 * Draws one row of the report list: when the inspection took place, the unit number, the number of
 * defects and who has signed. Whether the carrier and the driver have signed is derived from the
 * report's status, not from signature data, and is shown only when there are defects.
 */
import { formatPattern } from 'app/core/time/pattern'
import type { DVIR } from 'app/models/ModelRegistry'
import { DVIRStatus } from 'app/models/vehicleInspection/dvirConstants'
import { ChevronRightIcon } from 'app/ui/components/Icons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { DateTile } from 'app/ui/log/DateTile'
import { bold, Colors, CommonStyles, plain, scaleFactor, semibold } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

interface DVIRListItemProps {
  dvir: DVIR
  onPress: PressAction
}

export function DVIRListItem({ dvir, onPress }: DVIRListItemProps) {
  const { defects, status, vehicle } = dvir
  // Uses the zone stored with the report, not the phone's, so a row reads the same wherever it is
  // opened. For 02:30 UTC on March 5 and a zone six hours behind, the row shows March 4 and 8:30
  // in the evening.
  const time = dvir.inspectedAt.toZonedDateTimeISO(dvir.timezone)
  // Resolved reports keep their defect count but lose the error style, which marks defects that
  // are still open.
  const isResolved = status === DVIRStatus.RESOLVED
  // Without defects there are no badges, whatever the status. With defects, both badges are
  // unsigned while support review is pending, only the carrier's is signed while the driver's
  // follow-up is pending, and both are signed once resolved.
  const hasDefects = defects.length > 0
  return (
    <TouchableOpacity onPress={onPress} style={styles.row}>
      <DateTile date={time.toPlainDate().toString()} timeOfDay={formatPattern(time, 'h:mma')} />
      <View style={styles.content}>
        <View style={styles.texts}>
          <Text style={styles.vehicle}>{vehicle.powerUnitNumber}</Text>
          <Text style={[styles.defects, hasDefects && !isResolved && styles.open]}>
            {countDefects(defects.length)}
          </Text>
        </View>
        {hasDefects && (
          <View style={styles.badges}>
            <SignatureBadge
              signer="CARRIER"
              isSigned={status !== DVIRStatus.PENDING_SUPPORT_REVIEW}
            />
            <SignatureBadge signer="DRIVER" isSigned={isResolved} />
          </View>
        )}
      </View>
      <View style={styles.arrow}>
        <ChevronRightIcon tintColor={Colors.whiteColor} />
      </View>
    </TouchableOpacity>
  )
}

/**
 * Only 1 takes the singular; 0 gets a word instead of a digit.
 */
function countDefects(count: number) {
  if (count === 0) return 'No Defects'
  return count === 1 ? '1 Defect' : `${count} Defects`
}

const SignatureBadge = ({ signer, isSigned }: { signer: string; isSigned: boolean }) => (
  <View style={styles.signature}>
    <Text style={styles.signer}>{signer}</Text>
    <Text style={[styles.badge, isSigned && styles.signed]}>
      {isSigned ? 'SIGNED' : 'UNSIGNED'}
    </Text>
  </View>
)

/**
 * The styles open and signed hold just what differs from defects and badge. They come later in the
 * style arrays, so their values win.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8 * scaleFactor,
    borderRadius: 3 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
    overflow: 'hidden',
  },
  // With large text, the badges wrap to the next line.
  content: {
    flex: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 6 * scaleFactor,
  },
  texts: { flexGrow: 1, flexShrink: 1 },
  vehicle: bold('normalText'),
  defects: plain('smallText'),
  open: { ...CommonStyles.sansBold, color: Colors.errorTextColor },
  badges: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 * scaleFactor },
  signature: { alignItems: 'center', gap: 2 * scaleFactor },
  signer: semibold('smallerText9', Colors.offWhiteColor),
  badge: {
    ...bold('smallerText9'),
    minWidth: 56 * scaleFactor,
    paddingVertical: 4 * scaleFactor,
    paddingHorizontal: 3 * scaleFactor,
    textAlign: 'center',
    backgroundColor: Colors.redColor,
    borderRadius: 3 * scaleFactor,
    overflow: 'hidden',
  },
  signed: { color: Colors.darkGrayColor, backgroundColor: Colors.greenColor },
  arrow: { paddingRight: 8 * scaleFactor },
})
