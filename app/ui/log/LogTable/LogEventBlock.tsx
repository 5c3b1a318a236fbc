/*
 * Renders one entry of the log's timeline and, separately, describes such an entry in words.
 * `eventBlockType` decides what follows the location: the end location for a period, the source
 * for a point, or a label for an edit. The visible block and `describeEventBlock` take the same
 * props and share the status label, the duration and the time format, so a change to one of these
 * helpers affects both. Times stay instants until `formatTime` applies the time zone.
 */
import { getLogger } from 'app/core/logging'
import { formatPattern } from 'app/core/time/pattern'
import { type DutyStatus, EventSources } from 'app/models/log/dailyLogConstants'
import type { EventSource } from 'app/models/log/dailyLogUtils'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { Colors, CommonStyles, plain, Scaling, scaleFactor } from 'app/ui/theme'
import { memo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { EventLine } from './EventLine'
import { getStatusLook, type StatusLook } from './statusLooks'

export const LogEventBlockType = {
  /** A period with a start and an end. */
  EventPeriod: 'eventPeriod',
  /** A single change, and who recorded it. */
  EventPoint: 'eventPoint',
  EventInsertion: 'eventInsertion',
  EventDeletion: 'eventDeletion',
  /** Shown by a `LogEventUpdateBlock`. */
  EventUpdate: 'eventUpdate',
} as const

/**
 * The block is memoized and its props are compared by identity. A new `Instant` for the same
 * moment therefore redraws it.
 */
export interface LogEventBlockProps {
  /**
   * A single change if missing. Updates are excluded by type, because this block has no layout for
   * them.
   */
  eventBlockType?: Exclude<
    (typeof LogEventBlockType)[keyof typeof LogEventBlockType],
    typeof LogEventBlockType.EventUpdate
  >
  startTime: Temporal.Instant
  endTime?: Temporal.Instant | null
  timezone: string
  dutyStatus: DutyStatus
  startLocation?: string | null
  endLocation?: string | null
  /**
   * Takes precedence over `startLocation`: the line then reads "missing location" in red, even if
   * a location is given.
   */
  missingStartLocation?: boolean
  /**
   * Visible only on a single change, while the spoken description includes it for other types too.
   * The driver if missing.
   */
  eventSource?: EventSource
  drivingViolation?: boolean
  annotation?: string | null
  /**
   * The annotation appears only if this is set and the text isn't empty. `remark` needs no such
   * flag.
   */
  showAnnotation?: boolean
  /** An additional line of notes. */
  remark?: string | null
  /** Hides the end time, because the status is still in progress. */
  doNotShowEndTime?: boolean
  /** Connects the dot to the dot in the row above or below. */
  linkAbove?: boolean
  linkBelow?: boolean
}

const logger = getLogger('app.ui.components.LogTable')

/** Shows one duty status or event of a log as a section of a vertical timeline. */
export const LogEventBlock = memo(function LogEventBlock(props: LogEventBlockProps) {
  const { eventBlockType = LogEventBlockType.EventPoint, startTime, endTime, timezone } = props
  const { annotation, showAnnotation = false, remark } = props
  const isPeriod = eventBlockType === LogEventBlockType.EventPeriod
  // Only logs. The block is still drawn, with nothing after the arrow and without a duration.
  if (isPeriod && !endTime) {
    logger.warn(
      'Warning: endTime is required for event block of type LogEventBlockType.EventPeriod.',
    )
  }
  const look = getStatusLook(props.dutyStatus, props.drivingViolation)
  const start = formatTime(startTime, timezone)
  // Hides only the text. If `endTime` is given, the duration up to it is still shown, so a status
  // in progress can display its length so far.
  const end = props.doNotShowEndTime ? '' : formatTime(endTime, timezone)
  return (
    <View style={styles.row}>
      <View style={styles.timeline}>
        <View style={[styles.lineAbove, props.linkAbove && styles.line]} />
        <Dot colors={look.dot} />
        <View style={[styles.lineBelow, props.linkBelow && styles.line]} />
      </View>
      <View style={styles.content}>
        <View style={styles.status}>
          <Text style={[styles.label, { color: look.color }]}>
            {look.label}
            {props.drivingViolation && (
              <>
                {' '}
                <FontAwesomeIcon name="minus-circle" size={fontSizes.normalText} />
              </>
            )}
          </Text>
          {endTime && <Duration {...getDuration(startTime, endTime)} color={look.color} />}
        </View>
        <LocationLine {...props} eventBlockType={eventBlockType} />
        <EventLine icon="clock-o">
          {start}
          {isPeriod && (
            <Text>
              {'  '}
              <FontAwesomeIcon name="long-arrow-right" />
              {`  ${end}`}
            </Text>
          )}
        </EventLine>
        {showAnnotation && annotation && <EventLine icon="bookmark">{annotation}</EventLine>}
        {remark ? <EventLine icon="bookmark">{remark}</EventLine> : null}
      </View>
    </View>
  )
})

/** Returns everything that a block shows as a text for screen readers. */
export function describeEventBlock(props: LogEventBlockProps) {
  const { startTime, endTime, timezone, dutyStatus, eventSource = EventSources.Driver } = props
  // The fallback to `startTime` only keeps `getDuration` from receiving null. The resulting zero
  // isn't announced, because the entry below also requires `endTime`.
  const { hours, minutes } = getDuration(startTime, endTime ?? startTime)
  // Conditions that don't hold leave false, null or an empty string in the list. The filter
  // removes them, so no stray commas are read out.
  return [
    getStatusLook(dutyStatus).label,
    props.drivingViolation && 'in violation',
    endTime && `${hours} hr ${minutes} min`,
    props.missingStartLocation ? 'missing location' : props.startLocation,
    EventSources._toString(eventSource),
    formatTime(startTime, timezone),
    props.showAnnotation && props.annotation,
  ]
    .filter(Boolean)
    .join(', ')
}

/**
 * The start location is the flexible text of the line, and everything that depends on the type
 * goes into `end`. The three other types each match one branch there, so a new type would show the
 * location alone.
 */
function LocationLine(props: LogEventBlockProps) {
  const { eventBlockType, startLocation, endLocation, missingStartLocation = false } = props
  const isEdit =
    eventBlockType === LogEventBlockType.EventInsertion ||
    eventBlockType === LogEventBlockType.EventDeletion
  return (
    <EventLine
      icon="map-marker"
      // The driver has to accept or reject an edit, and must be able to read all of it.
      isShort={!isEdit}
      style={missingStartLocation && styles.missing}
      end={
        <>
          {eventBlockType === LogEventBlockType.EventPeriod && (
            <>
              <FontAwesomeIcon name="long-arrow-right" color={Colors.offWhiteColor} />
              <Text numberOfLines={1} style={[styles.end, styles.endLocation]}>
                {endLocation}
              </Text>
            </>
          )}
          {eventBlockType === LogEventBlockType.EventPoint && (
            <>
              <FontAwesomeIcon name="flag" size={iconSize} color={Colors.offWhiteColor} />
              <Text style={styles.end}>
                {EventSources._toString(props.eventSource ?? EventSources.Driver)}
              </Text>
            </>
          )}
          {eventBlockType === LogEventBlockType.EventInsertion && (
            <Text style={styles.end}>INSERTED</Text>
          )}
          {eventBlockType === LogEventBlockType.EventDeletion && (
            <Text style={[styles.end, styles.missing]}>DELETED</Text>
          )}
        </>
      }
    >
      {missingStartLocation ? 'missing location' : startLocation}
    </EventLine>
  )
}

/**
 * Nests three circles, the outermost being the parent of the others. The colors come in the
 * opposite order, from the inside out.
 */
function Dot({ colors: [inner, middle, outer] }: { colors: StatusLook['dot'] }) {
  return (
    <View style={[styles.dot, { backgroundColor: outer }]}>
      <View style={[styles.middle, { backgroundColor: middle }]}>
        <View style={[styles.inner, { backgroundColor: inner }]} />
      </View>
    </View>
  )
}

interface DurationProps {
  hours: number
  minutes: number
  color: string
}

function Duration({ hours, minutes, color }: DurationProps) {
  const number = { ...CommonStyles.sansBold, color }
  return (
    <Text style={styles.duration}>
      <Text style={number}>{hours}</Text> hr <Text style={number}>{minutes}</Text> min
    </Text>
  )
}

/**
 * Counts whole minutes and drops the rest: 7,540 seconds are 125 minutes, which gives 2 hr 5 min.
 * An end before the start counts as zero.
 */
function getDuration(start: Temporal.Instant, end: Temporal.Instant) {
  const minutes = Math.max(
    0,
    Math.floor((end.epochMilliseconds - start.epochMilliseconds) / 60_000),
  )
  return { hours: Math.floor(minutes / 60), minutes: minutes % 60 }
}

/**
 * Returns an empty string without a time, so callers can insert the result into a text unchecked.
 */
export const formatTime = (time: Temporal.Instant | null | undefined, timezone: string) =>
  time ? formatPattern(time.toZonedDateTimeISO(timezone), 'h:mma') : ''

const { fontSizes } = Scaling
const iconSize = Math.round(11 * scaleFactor)
/**
 * Diameter of the innermost circle. The others are two and three times as wide, which leaves rings
 * of half this width.
 */
const dotSize = 5 * scaleFactor

/**
 * Centers its content, which keeps the nested circles concentric.
 */
const circle = (diameter: number) => ({
  width: diameter,
  height: diameter,
  borderRadius: diameter / 2,
  alignItems: 'center' as const,
  justifyContent: 'center' as const,
})

const text = plain('smallText')

/**
 * Created when the module loads, so `circle`, `dotSize` and `text` have to be declared above. The
 * upper line has a fixed height, which puts the dot beside the label, and the lower line fills the
 * rest of the row. The space between entries is padding inside `content`, not a margin, so the
 * lower line can reach the next row. Unlinked lines keep their size but have no color, so the dots
 * don't shift.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8 * scaleFactor },
  timeline: { alignItems: 'center' },
  lineAbove: { width: scaleFactor, height: 4 * scaleFactor },
  lineBelow: { width: scaleFactor, flex: 1 },
  line: { backgroundColor: '#979797' },
  dot: circle(3 * dotSize),
  middle: circle(2 * dotSize),
  inner: circle(dotSize),
  content: { flex: 1, gap: 3 * scaleFactor, paddingBottom: 14 * scaleFactor },
  status: { flexDirection: 'row', alignItems: 'center', gap: 8 * scaleFactor },
  label: { ...CommonStyles.sansBold, flex: 1, fontSize: fontSizes.normalText },
  duration: {
    ...text,
    paddingHorizontal: 8 * scaleFactor,
    paddingVertical: 2 * scaleFactor,
    borderRadius: 5 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
    overflow: 'hidden',
  },
  end: text,
  endLocation: { flex: 1, textAlign: 'right' },
  missing: { color: Colors.redColor },
})
