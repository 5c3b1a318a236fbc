/*
 * Draws the rows of both document lists through one shared Row, which lays out the icon, the text,
 * an optional note and an arrow. Rows for kinds of documents need a press handler, while rows for
 * created documents can do without one and put a date tile in front. The tile follows the
 * carrier's time zone rather than the phone's.
 */
import { formatPattern } from 'app/core/time/pattern'
import { DocumentIcons } from 'app/models/forms/documentConstants'
import type { Document, DocumentScheme } from 'app/models/ModelRegistry'
import { getCarrierZone } from 'app/reducers/carrier'
import {
  ChevronRightIcon,
  DocumentFuelReceiptIcon,
  ReportGenericFormIcon,
} from 'app/ui/components/Icons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { useAppSelector } from 'app/ui/hooks/store'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { DateTile } from 'app/ui/log/DateTile'
import { bold, Colors, plain, scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'

/** Shows a kind of document that the driver can create. */
export const SchemeRow = ({
  scheme,
  onPress,
}: {
  scheme: DocumentScheme
  onPress: PressAction
}) => <Row icon={scheme.icon} text={`Create ${scheme.title || 'Document'}`} onPress={onPress} />

interface DocumentRowProps {
  document: Document
  /** Missing if the phone doesn't know the document's form. */
  onPress?: PressAction
}

/** Shows a document that the driver has created. */
export function DocumentRow({ document, onPress }: DocumentRowProps) {
  const timezone = useAppSelector(getCarrierZone)
  // A document without a creation time is shown with the current time, which moves on with each
  // render.
  const createdAt = document.createdAt ?? Temporal.Now.instant()
  // The tile's day and hour both come from this one value, so they can't disagree around midnight.
  // For example, 04:30 UTC on July 5 becomes July 4, 11:30pm, five hours behind UTC.
  const time = createdAt.toZonedDateTimeISO(timezone)
  // The note depends on remoteId being exactly null; an undefined id would not bring it up.
  return (
    <Row
      icon={document.icon}
      text={document.title || 'Document'}
      note={document.remoteId === null ? 'Not sent yet' : undefined}
      onPress={onPress}
    >
      <DateTile date={time.toPlainDate().toString()} timeOfDay={formatPattern(time, 'h:mma')} />
    </Row>
  )
}

interface RowProps {
  icon: string | null
  text: string
  /** Appears below the text. */
  note?: string
  /**
   * Without a handler the row is disabled and its arrow turns gray.
   */
  onPress?: PressAction
  /** Appears before the icon. */
  children?: ReactNode
}

function Row({ icon, text, note, onPress, children }: RowProps) {
  // A missing icon is looked up as an empty string. If the map has no entry, no icon is drawn, but
  // its box keeps its width, so the texts of all rows stay aligned.
  const Icon = icons.get(icon ?? '')
  return (
    <TouchableOpacity
      disabled={!onPress}
      onPress={onPress}
      style={[styles.row, !children && styles.padded]}
    >
      {children}
      <View style={styles.icon}>{Icon && <Icon width={iconSize} height={iconSize} />}</View>
      <View style={styles.texts}>
        <Text style={styles.text}>{text}</Text>
        {note && <Text style={styles.note}>{note}</Text>}
      </View>
      <View style={styles.arrow}>
        <ChevronRightIcon tintColor={onPress ? Colors.whiteColor : Colors.mediumGrayColor} />
      </View>
    </TouchableOpacity>
  )
}

/**
 * Two kinds share the generic icon. A new kind needs an entry here, or its rows show a gap instead
 * of an icon.
 */
const icons = new Map<string, typeof ReportGenericFormIcon>([
  [DocumentIcons.FuelReceipt, DocumentFuelReceiptIcon],
  [DocumentIcons.BillOfLading, ReportGenericFormIcon],
  [DocumentIcons.GenericDocument, ReportGenericFormIcon],
])

const iconSize = 30 * scaleFactor

/**
 * The left padding applies only to rows without children, so a date tile sits flush with the edge.
 * Hiding the overflow clips the tile to the rounded corners.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10 * scaleFactor,
    minHeight: 56 * scaleFactor,
    borderRadius: 3 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
    overflow: 'hidden',
  },
  padded: { paddingLeft: 10 * scaleFactor },
  icon: { width: iconSize },
  texts: { flex: 1, paddingVertical: 8 * scaleFactor },
  text: bold('normalText'),
  note: plain('smallText'),
  arrow: { paddingRight: 10 * scaleFactor },
})
