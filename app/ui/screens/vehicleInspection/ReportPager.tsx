/*
 * Renders a bar for paging through reports one at a time. It keeps no position of its own: an
 * arrow passes the neighboring report to onShow, and the parent has to answer with a new index.
 */
import { formatPattern } from 'app/core/time/pattern'
import type { DVIR } from 'app/models/ModelRegistry'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { bold, Colors, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

interface ReportPagerProps {
  /** Oldest first. */
  dvirs: readonly DVIR[]
  index: number
  onShow: (dvir: DVIR) => void
}

/** Shows the date of the current report, between buttons for an older and a newer one. */
export function ReportPager({ dvirs, index, onShow }: ReportPagerProps) {
  // The index must point at an existing report, or this destructuring throws. The date is then
  // shown in the report's own time zone.
  const { inspectedAt, timezone } = dvirs[index]
  const time = inspectedAt.toZonedDateTimeISO(timezone)
  const renderArrow = (label: string, icon: 'chevron-left' | 'chevron-right', step: number) => {
    // Past either end the lookup gives undefined, which the cast makes known to the type checker.
    // At index 0 of 3 reports, the older arrow looks at dvirs[-1] and is disabled, while the newer
    // one leads to dvirs[1].
    const next = dvirs[index + step] as DVIR | undefined
    return (
      <TouchableOpacity
        aria-label={label}
        disabled={!next}
        onPress={() => onShow(next!)}
        style={[styles.arrow, !next && styles.end]}
      >
        <FontAwesomeIcon name={icon} size={16 * scaleFactor} color={Colors.whiteColor} />
      </TouchableOpacity>
    )
  }
  return (
    <View style={styles.row}>
      {renderArrow('Older report', 'chevron-left', -1)}
      <Text aria-live="polite" style={styles.date}>
        {formatPattern(time, 'dddd, MMMM D, YYYY')}
      </Text>
      {renderArrow('Newer report', 'chevron-right', 1)}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    borderBottomWidth: scaleFactor,
    borderColor: Colors.dividerColor,
  },
  arrow: {
    width: 48 * scaleFactor,
    height: 48 * scaleFactor,
    alignItems: 'center',
    justifyContent: 'center',
  },
  end: { opacity: 0.25 },
  date: { ...bold('normalText'), flex: 1, textAlign: 'center' },
})
