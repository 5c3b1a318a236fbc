import { getLogger } from 'app/core/logging'
import { type LogIssueTypes, LogRenderEventTypes } from 'app/models/log/dailyLogConstants'
import type { ConvertedDailyLog } from 'app/models/log/dailyLogUtils'
import type { DrivingStatus } from 'app/models/log/violationConstants'
import {
  generateLogRuler,
  type LogEntry,
  type LogIssue,
  type Time,
  type UnidentifiedBlock,
} from 'app/models/reports/logRuler'
import { useMainViewDimensions } from 'app/ui/hooks/dimensions'
import { useLogClock } from 'app/ui/hooks/useLogClock'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { memo, useEffect } from 'react'
import {
  PixelRatio,
  ScrollView,
  type StyleProp,
  StyleSheet,
  Text,
  View,
  type ViewStyle,
} from 'react-native'
import { describeRuler } from './describeRuler'
import { Graph } from './Graph'
import { Grid } from './Grid'

/** The day that a ruler shows. */
export interface RulerDay
  extends Omit<
    ConvertedDailyLog,
    'dutyStatusEvents' | 'isSigned' | 'absent' | 'initialDutyStatusEventCodes'
  > {
  dutyStatusEvents: readonly LogEntry[]
}

export interface LogRulerProps {
  log: RulerDay
  /** Replaces the log's own entries. */
  logEntries?: readonly LogEntry[]
  udBlockInfo?: readonly UnidentifiedBlock[]
  renderEventType?: (typeof LogRenderEventTypes)[keyof typeof LogRenderEventTypes]
  /** Extends the last status until now. The ruler has no timer, so the caller has to redraw it. */
  forToday?: boolean
  /** If this is a violation, driving that is still in progress is red. */
  drivingStatus?: DrivingStatus
  /** Replaces the colors of all statuses. */
  colorOverride?: string
  showTotalHours?: boolean
  size?: keyof typeof allSizes
  /**
   * Lets a log that is longer than its day scroll sideways. Otherwise, it extends beyond the ruler.
   */
  scrollable?: boolean
  /** Shown instead of the day's start time. */
  headerText?: string
  /** Issues to mark on the day. All have the type `logIssueType`. */
  logIssues?: readonly LogIssue[]
  logIssueType?: (typeof LogIssueTypes)[keyof typeof LogIssueTypes]
  /** Index of the selected issue. */
  issueIndex?: number
  /** A newly picked time. `initialSelectorTime` is the time that it replaces. */
  selectorTime?: Time | null
  initialSelectorTime?: Time | null
  /** The width of the main view if missing. */
  width?: number
}

const logger = getLogger('app.ui.components.LogRuler')

/** Shows a day's duty statuses as the 24-hour graph that the law requires. */
export function LogRuler(props: LogRulerProps) {
  const { log, scrollable = true, size = 'normal', showTotalHours = false } = props
  const mainView = useMainViewDimensions()
  const getNow = useLogClock()
  const ruler = generateLogRuler({
    ...log,
    ...props,
    startTimeOfDay: log.startTime,
    useSuppliedStart: true,
    now: props.forToday ? getNow() : null,
    logEntries: props.logEntries ?? log.dutyStatusEvents,
    udBlocks: props.udBlockInfo,
    renderEventType: props.renderEventType ?? LogRenderEventTypes.Driver,
    originalEventSource: log.initialDutyStatusSource,
    originalEventDutyStatus: log.initialDSSourceEventDutyStatus,
    colors: Colors,
    initialSelector: props.initialSelectorTime,
    selector: props.selectorTime,
    selectedIssueIndex: props.issueIndex,
  })
  const { rulerHours, normalRulerHours } = ruler
  useEffect(() => {
    logger.debug(
      `Log from ${log.logStartTime} to ${log.logEndTime}, normal ruler hours ${normalRulerHours}, actual ruler hours ${rulerHours}`,
    )
  }, [log.logStartTime, log.logEndTime, normalRulerHours, rulerHours])

  const sizes = allSizes[size]
  const { left, right, cell, top, height, fontSize } = sizes
  const width = props.width || mainView.width
  const dayWidth = snap(width - left - right)
  const contentWidth = snap((dayWidth * rulerHours) / normalRulerHours)
  const inset = snap(Math.max(0, dayWidth - contentWidth) / 2)
  const scrolls = scrollable && rulerHours > normalRulerHours
  const label = describeRuler({
    ...log,
    totals: ruler.rightLabels,
    issues: props.logIssues ?? [],
    selectedIssue: props.logIssues?.[props.issueIndex ?? -1],
    selectorTime: props.selectorTime,
  })
  const headerStyle = [styles.text, { fontSize: fontSize + scaleFactor }]

  const drawing = (
    <View accessible role="img" aria-label={label} style={{ width: contentWidth + cell }}>
      <Grid
        hourNames={ruler.topLabels.join(' ')}
        width={contentWidth}
        height={height}
        margin={{ top, side: cell / 2 }}
        fontSize={fontSize}
      />
      <View style={[styles.layer, { left: cell / 2, top }]}>
        <Graph
          width={contentWidth}
          height={height}
          blocks={ruler.logIssueBlocks}
          marks={ruler.fleetManagerEditSelectors}
          lines={ruler.logEntryLines}
          selectors={ruler.selectorLines}
          names={ruler.specialUses}
        />
      </View>
    </View>
  )
  return (
    <View style={{ width }}>
      <View style={[styles.header, { marginLeft: left, marginRight: right }]}>
        <Text allowFontScaling={false} style={headerStyle}>
          {props.headerText || ruler.headerText}
        </Text>
        {scrolls && (
          <Text allowFontScaling={false} style={headerStyle}>
            Scroll ruler to view full log content
          </Text>
        )}
      </View>
      <View style={{ height: top + height * (showTotalHours ? 1.25 : 1) + 2 * scaleFactor }}>
        <View style={[styles.layer, { left: left + inset - cell / 2 }]}>
          {scrolls ? (
            <ScrollView
              horizontal
              // Lets the arrow keys scroll the ruler.
              tabIndex={0}
              style={[{ width: dayWidth + cell }, size === 'zoomed' && bothAxes]}
            >
              {drawing}
            </ScrollView>
          ) : (
            drawing
          )}
        </View>
        <Labels
          texts={ruler.leftLabels}
          sizes={sizes}
          isOpaque={scrolls}
          style={[styles.leftLabels, { left: inset, width: left }]}
        />
        <Labels
          texts={ruler.rightLabels}
          sizes={sizes}
          isOpaque={scrolls}
          style={[styles.rightLabels, { right: inset, width: right }]}
        />
      </View>
    </View>
  )
}

interface LabelsProps {
  texts: readonly string[]
  sizes: ReturnType<typeof createSizes>
  /** Hides the graph where it scrolls behind the labels. */
  isOpaque: boolean
  style: StyleProp<ViewStyle>
}

/** Shows the names of the rows or their total times, each next to its row. */
const Labels = memo(function Labels({ texts, sizes, isOpaque, style }: LabelsProps) {
  const { top, height, fontSize } = sizes
  return (
    <View
      aria-hidden
      style={[styles.layer, { top }, isOpaque && CommonStyles.darkBackground, style]}
    >
      {texts.map((text, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: each text belongs to its row
        <View key={row} style={[styles.label, { height: height / 4 }]}>
          <Text allowFontScaling={false} numberOfLines={1} style={[styles.text, { fontSize }]}>
            {text}
          </Text>
        </View>
      ))}
    </View>
  )
})

const snap = (length: number) => PixelRatio.roundToNearestPixel(length)

/** Browsers only let a finger scroll a rotated view if both axes can scroll. */
const bothAxes = { overflowY: 'auto' } as ViewStyle

const createSizes = (sizes: Record<'left' | 'right' | 'cell' | 'height' | 'fontSize', number>) => {
  const { left, right, cell, height, fontSize } = sizes
  return {
    /** Widths of the columns beside the grid. */
    left: snap(left * scaleFactor),
    right: snap(right * scaleFactor),
    /** Width of an hour's name, which is centered above its line. */
    cell: 2 * snap((cell * scaleFactor) / 2),
    height: snap(height * scaleFactor),
    fontSize: fontSize * scaleFactor,
    /** Height of the hour names above the grid. */
    top: snap((fontSize + 5) * scaleFactor),
  }
}

const allSizes = {
  normal: createSizes({ left: 20, right: 24, cell: 10, height: 60, fontSize: 8 }),
  /** For an officer, who reads it at arm's length. */
  legible: createSizes({ left: 25, right: 29, cell: 13, height: 80, fontSize: 10 }),
  /** For a ruler along the long side of the screen. */
  zoomed: createSizes({ left: 30, right: 36, cell: 14, height: 90, fontSize: 11 }),
}

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'flex-end', justifyContent: 'space-between' },
  text: { ...CommonStyles.sansBold, color: Colors.whiteColor },
  layer: { position: 'absolute' },
  leftLabels: { alignItems: 'flex-end', paddingRight: 3 * scaleFactor },
  rightLabels: { alignItems: 'flex-start', paddingLeft: scaleFactor },
  label: { justifyContent: 'center' },
})
