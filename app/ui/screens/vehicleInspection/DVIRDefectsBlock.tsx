/*
 * Shows one unit's number and its defects, with controls that depend on which callbacks the caller
 * passes. With a remove callback the rows become buttons and the wording speaks of added defects.
 * Without it the rows are plain text and the wording speaks of reported ones. The add button and
 * the remove button of a trailer likewise appear only with their callbacks, so one component
 * serves both for editing and for reading.
 */
import type { DVIRDefect } from 'app/models/vehicleInspection/DVIRParts'
import { OtherUnits } from 'app/models/vehicleInspection/dvirConstants'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { WideButton } from 'app/ui/screens/shared/WideButton'
import { bold, Colors, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { vehicleIcon, wrenchIcon } from './icons'
import { ShownValue } from './ShownValue'

interface DVIRDefectsBlockProps {
  unitNumber: string | null | undefined
  isTrailer?: boolean
  /** The defects of this unit only. */
  defects: readonly DVIRDefect[]
  /** If missing, the defects are read-only. */
  onRemove?: (defect: DVIRDefect) => unknown
  /**
   * If missing, there is no button for adding a defect, even if defects can be removed.
   */
  onAdd?: PressAction
  /**
   * If missing, the trailer can't be removed, and its block gets extra space above it.
   */
  onRemoveTrailer?: PressAction
}

/** Shows the defects of the truck or one of its trailers. */
export function DVIRDefectsBlock({
  unitNumber,
  isTrailer = false,
  defects,
  onRemove,
  onAdd,
  onRemoveTrailer,
}: DVIRDefectsBlockProps) {
  // Compares with the label of the first entry only; further entries of that list would be treated
  // as ordinary parts.
  const isOther = ({ unit }: DVIRDefect) => unit === OtherUnits[0].label
  // Moves the defects of that unit to the end and otherwise keeps the order: if X is that unit,
  // then X, A, B becomes A, B, X. It builds a new array, so the caller's list stays as it was.
  const listed = [...defects.filter(defect => !isOther(defect)), ...defects.filter(isOther)]
  const kind = isTrailer ? 'TRAILER' : 'VEHICLE'
  // Completes both headings, for example "TRAILER DEFECTS REPORTED" in a read-only block and "NO
  // DEFECTS ADDED" in an editable one.
  const done = onRemove ? 'ADDED' : 'REPORTED'
  return (
    <View style={[styles.block, isTrailer && !onRemoveTrailer && styles.apart]}>
      <View>
        <View style={styles.titleRow}>
          <Text role="heading" style={styles.title}>
            {isTrailer ? 'TRAILER NUMBER' : 'VEHICLE'}
          </Text>
          {onRemoveTrailer && (
            <TouchableOpacity
              aria-label={`REMOVE TRAILER ${unitNumber}`}
              onPress={onRemoveTrailer}
              style={styles.removeTrailer}
            >
              <Text style={[styles.title, styles.red]}>REMOVE TRAILER</Text>
            </TouchableOpacity>
          )}
        </View>
        <ShownValue value={unitNumber} icon={vehicleIcon} />
      </View>
      {listed.length > 0 ? (
        <Text style={styles.title}>{`${kind} DEFECTS ${done}`}</Text>
      ) : (
        <View style={styles.none}>
          {wrenchIcon}
          <Text style={styles.title}>{`NO DEFECTS ${done}`}</Text>
        </View>
      )}
      {listed.map(defect => (
        <DefectRow
          key={`${defect.unit} ${defect.uuid}`}
          defect={defect}
          onRemove={onRemove && (() => onRemove(defect))}
        />
      ))}
      {onAdd && (
        <WideButton
          isOutlined
          text={isTrailer ? 'Add Trailer Defect' : 'Add Vehicle Defect'}
          aria-label={isTrailer ? `Add Trailer Defect, ${unitNumber}` : undefined}
          leftIcon={<FontAwesomeIcon name="plus" size={14 * scaleFactor} />}
          onPress={onAdd}
        />
      )}
    </View>
  )
}

interface DefectRowProps {
  defect: DVIRDefect
  onRemove?: PressAction
}

function DefectRow({ defect: { unit, notes }, onRemove }: DefectRowProps) {
  // Shared by both forms of the row. Notes are cut to one line in a removable row but shown in
  // full in a read-only one, where they are there to be read.
  const texts = (
    <View style={styles.texts}>
      <Text style={styles.unit}>{unit}</Text>
      {notes ? (
        <Text numberOfLines={onRemove ? 1 : undefined} style={screenStyles.text}>
          {notes}
        </Text>
      ) : null}
    </View>
  )
  // A read-only row is a plain view, so it neither reacts to a press nor presents itself as a
  // button. The removable row below is one button as a whole, and its label includes the notes:
  // "Remove Horn, too quiet".
  if (!onRemove) return <View style={styles.row}>{texts}</View>
  return (
    <TouchableOpacity
      aria-label={`Remove ${unit}${notes ? `, ${notes}` : ''}`}
      onPress={onRemove}
      style={styles.row}
    >
      {texts}
      <FontAwesomeIcon name="close" size={18 * scaleFactor} color={Colors.offWhiteColor} />
    </TouchableOpacity>
  )
}

/**
 * Rows have a minimum height, so one without notes is still easy to press, and they grow when the
 * notes need more lines. The flexible texts push the close icon to the right edge.
 */
const styles = StyleSheet.create({
  block: { gap: 8 * scaleFactor },
  apart: { marginTop: 10 * scaleFactor },
  titleRow: { flexDirection: 'row', alignItems: 'flex-end', justifyContent: 'space-between' },
  title: bold('smallerText', Colors.lightGrayTextColor),
  // Puts the text on the same line as the title.
  removeTrailer: { height: 48 * scaleFactor, justifyContent: 'flex-end' },
  red: { color: Colors.errorTextColor },
  none: { flexDirection: 'row', alignItems: 'center', gap: 8 * scaleFactor },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10 * scaleFactor,
    minHeight: 48 * scaleFactor,
    paddingVertical: 6 * scaleFactor,
    paddingHorizontal: 10 * scaleFactor,
    borderRadius: 3 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
  },
  texts: { flex: 1 },
  unit: bold('normalText'),
})
