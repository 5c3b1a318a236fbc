/*
 * Draws an edited log event as two columns of equal width, with an arrow from the old values to
 * the new ones. The exported component formats both start times in the same time zone and hands
 * each set of values to the same private component, so the two sides can't drift apart in layout.
 * The remark has no old and new value, so it appears once, below both columns.
 */
import type { DutyStatus } from 'app/models/log/dailyLogConstants'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { EventLine } from './EventLine'
import { formatTime } from './LogEventBlock'
import { getStatusLook } from './statusLooks'

export interface LogEventUpdateBlockProps {
  timezone: string
  startTime: Temporal.Instant
  dutyStatus: DutyStatus
  startLocation?: string | null
  annotation?: string | null
  newStartTime: Temporal.Instant
  newDutyStatus: DutyStatus
  newStartLocation?: string | null
  newAnnotation?: string | null
  remark?: string | null
}

/** Shows how an edit changes an event: the old values next to the new ones. */
export function LogEventUpdateBlock({ timezone, remark, ...event }: LogEventUpdateBlockProps) {
  // An empty or null remark adds no line at all. Location and annotation are treated differently:
  // they go to EventLine even if they are null, so both columns pass through the same three lines.
  return (
    <View style={styles.block}>
      <View style={styles.columns}>
        <Version
          dutyStatus={event.dutyStatus}
          location={event.startLocation}
          time={formatTime(event.startTime, timezone)}
          annotation={event.annotation}
        />
        <FontAwesomeIcon
          name="long-arrow-right"
          size={Scaling.fontSizes.largeText}
          color={Colors.whiteColor}
        />
        <Version
          dutyStatus={event.newDutyStatus}
          location={event.newStartLocation}
          time={formatTime(event.newStartTime, timezone)}
          annotation={event.newAnnotation}
        />
      </View>
      {remark ? <EventLine icon="bookmark">{remark}</EventLine> : null}
    </View>
  )
}

interface VersionProps {
  dutyStatus: DutyStatus
  location?: string | null
  time: string
  annotation?: string | null
}

function Version({ dutyStatus, location, time, annotation }: VersionProps) {
  // The violation flag is left out here, so a driving status has its normal color on both sides,
  // even if the table shows the same event in red.
  const { label, color } = getStatusLook(dutyStatus)
  return (
    <View style={styles.version}>
      <Text style={[styles.label, { color }]}>{label}</Text>
      <EventLine icon="map-marker">{location}</EventLine>
      <EventLine icon="clock-o">{time}</EventLine>
      <EventLine icon="bookmark">{annotation}</EventLine>
    </View>
  )
}

/**
 * The flex of 1 gives both versions the same width however long their texts are, which keeps the
 * arrow in the middle.
 */
const styles = StyleSheet.create({
  block: { gap: 3 * scaleFactor, paddingBottom: 14 * scaleFactor },
  columns: { flexDirection: 'row', alignItems: 'center', gap: 8 * scaleFactor },
  version: { flex: 1, gap: 3 * scaleFactor },
  label: { ...CommonStyles.sansBold, fontSize: Scaling.fontSizes.smallText },
})
