/*
 * Turns one day's report into a scrollable page for an inspection. The report is described once
 * per render, and that description feeds the header fields and the sections of events, while a
 * separate conversion feeds the graph. The chosen log type switches the graph, the fields and the
 * sections together between the driver's and the unidentified records. Zooming opens a second
 * ruler with the same data over the page.
 */
import { LogRenderEventTypes } from 'app/models/log/dailyLogConstants'
import { convertDailyLogReportEvents } from 'app/models/log/dailyLogUtils'
import type { DailyReport } from 'app/models/reports/DailyReport'
import {
  describeReport,
  type ReportDescription,
  type ReportEvent,
} from 'app/models/reports/describeReport'
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { SegmentedChoice } from 'app/ui/components/SegmentedChoice'
import { Spacer } from 'app/ui/components/Spacer'
import { LogRuler } from 'app/ui/log/LogRuler'
import { ZoomRuler } from 'app/ui/log/ZoomRuler'
import { formatLogDate } from 'app/ui/screens/shared/logDay'
import { bold, Colors, plain, Scaling, scaleFactor } from 'app/ui/theme'
import { useMemo, useState } from 'react'
import { SectionList, StyleSheet, Text, View } from 'react-native'
import { DayChoice } from './DayChoice'
import { describeCard } from './eventCards'
import { ReportFields } from './ReportFields'
import { ReportSignature } from './ReportSignature'

/**
 * The values of the log types are those that the ruler takes as renderEventType, so the choice can
 * be passed on without a mapping.
 */
const { Driver, Unidentified } = LogRenderEventTypes

const logTypes = [
  { value: Driver, text: "DRIVER'S LOGS" },
  { value: Unidentified, text: 'UNIDENTIFIED LOGS' },
]

interface DayInspectionProps {
  report: DailyReport
  isToday: boolean
  /** Undefined if there is no older day. */
  onOlder?: () => void
  onNewer?: () => void
}

/** Shows one day to the officer: the graph, the header of the report, and every event. */
export function DayInspection({ report, isToday, onOlder, onNewer }: DayInspectionProps) {
  const [logType, setLogType] = useState<typeof Driver | typeof Unidentified>(Driver)
  const [isZoomed, setZoomed] = useState(false)
  const day = describeReport(report)
  const isUnidentified = logType === Unidentified
  const dateString = formatLogDate(report.date, 'dddd, MMMM D, YYYY')
  // Kept for as long as the report is the same object, so switching the log type or zooming
  // doesn't convert the events again. A report that was changed in place would leave the graph
  // outdated.
  const graph = useMemo(() => convertDailyLogReportEvents(report), [report])
  // Shared by the small ruler and the zoomed one, so that both show the same graph. The carrier's
  // time zone is asserted to be present, so a report without one would reach the rulers as
  // undefined or null in spite of the type.
  const ruler = {
    log: {
      ...graph,
      date: report.date,
      timezone: report.header.carrierTimezone!,
      initialDutyStatusSource: null,
      initialDSSourceEventDutyStatus: '' as const,
    },
    udBlockInfo: graph.unidentifiedBlocks,
    colorOverride: Colors.goldColor,
    forToday: isToday,
    showTotalHours: true,
    renderEventType: logType,
  }
  // The day's arrows and the log choice stand outside of the list, so they stay in view while the
  // events scroll. The log choice appears only if the day has unidentified events.
  return (
    <>
      <DayChoice dateString={dateString} onOlder={onOlder} onNewer={onNewer} />
      {day.unidentifiedEvents.length > 0 && (
        <View style={styles.section}>
          <SegmentedChoice
            title="SELECT LOGS"
            choices={logTypes}
            chosen={logType}
            onChange={setLogType}
          />
        </View>
      )}
      <Spacer height={scaleFactor} color={Colors.dividerColor} />
      <SectionList<ReportEvent, Section>
        sections={listSections(day, isUnidentified)}
        keyExtractor={(event, index) => `${event.eventType} ${event.sequenceNo} ${index}`}
        initialNumToRender={4}
        stickySectionHeadersEnabled={false}
        contentContainerStyle={styles.content}
        ListHeaderComponent={
          <View style={styles.overview}>
            <Text style={styles.rules}>{isUnidentified ? 'Unidentified Driver' : day.rules}</Text>
            <LogRuler {...ruler} size="legible" />
            <Button
              text="ZOOM"
              width={110 * scaleFactor}
              height={44 * scaleFactor}
              borderRadius={22 * scaleFactor}
              fontSize={Scaling.fontSizes.normalText}
              leftIcon={<FontAwesomeIcon name="search-plus" size={Scaling.fontSizes.largeText} />}
              onPress={() => setZoomed(true)}
            />
            <Spacer height={scaleFactor} color={Colors.dividerColor} />
            <View style={styles.section}>
              <ReportFields rows={arrangeFields(day, isUnidentified)} />
            </View>
          </View>
        }
        renderSectionHeader={({ section }) => (
          <View style={styles.section}>
            <Text role="heading" style={styles.title}>
              {section.title}
            </Text>
            {section.data.length === 0 && <Text style={styles.none}>No Events</Text>}
          </View>
        )}
        renderItem={({ item }) => (
          <View style={styles.section}>
            <View style={styles.card}>
              <ReportFields rows={describeCard(item)} />
            </View>
          </View>
        )}
        renderSectionFooter={({ section }) =>
          section.signature ? <ReportSignature {...section.signature} /> : null
        }
      />
      <ZoomRuler
        {...ruler}
        visible={isZoomed}
        dateString={dateString}
        onClose={() => setZoomed(false)}
      />
    </>
  )
}

interface Section {
  title: string
  /**
   * An empty list is allowed: the section keeps its title and shows "No Events" below it.
   */
  data: readonly ReportEvent[]
  /**
   * Rendered as the section's footer, after its last event. Sections without a signature get no
   * footer.
   */
  signature?: ReportDescription['signature']
}

/**
 * The order of the array is the order on the screen. Each group of events has been picked out by
 * describeReport already, so nothing is filtered here.
 */
function listSections(day: ReportDescription, isUnidentified: boolean): readonly Section[] {
  if (isUnidentified) {
    // Unidentified records have a single section without a signature, since they belong to no
    // driver's certification.
    return [{ title: 'Unidentified Driver Profile Records', data: day.unidentifiedEvents }]
  }
  return [
    {
      title: 'Change of Duty Status & Intervening Interval Records',
      data: day.statusEvents,
    },
    {
      title: 'Certification Events',
      data: day.certificationEvents,
      signature: day.signature,
    },
    { title: 'ELD Malfunction & Data Diagnostic Events', data: day.malfunctionEvents },
    { title: 'ELD Login & Logout Events', data: day.loginEvents },
    { title: 'CMV Power-up/Power-down Events', data: day.engineEvents },
  ]
}

/** Puts the fields into rows of two. */
function arrangeFields({ fields }: ReportDescription, isUnidentified: boolean) {
  // Titles are the same for both log types, and just the value differs. Working on pairs first
  // keeps the grouping below independent of the log type.
  const cells = fields.map(
    ({ title, value, unidentifiedValue }) =>
      [title, isUnidentified ? unidentifiedValue : value] as const,
  )
  // Each even index starts a row and takes its neighbor along, while odd ones add nothing. Five
  // cells give the rows 0 and 1, 2 and 3, and 4 alone, where the filter drops the missing
  // neighbor. The outer brackets are needed because flatMap removes one level of nesting.
  return cells.flatMap((cell, index) =>
    index % 2 ? [] : [[cell, cells[index + 1]].filter(Boolean)],
  )
}

/**
 * The section style wraps the fields, titles and cards alike, so their edges line up. It fills a
 * narrow screen and is centered at 600 scaled units on a wide one.
 */
const styles = StyleSheet.create({
  content: { paddingBottom: 20 * scaleFactor },
  overview: { alignItems: 'center', gap: 12 * scaleFactor, paddingTop: 8 * scaleFactor },
  rules: { ...bold('largeText'), textAlign: 'center' },
  section: {
    width: '100%',
    maxWidth: 600 * scaleFactor,
    alignSelf: 'center',
    paddingHorizontal: 14 * scaleFactor,
    paddingVertical: 5 * scaleFactor,
    gap: 8 * scaleFactor,
  },
  title: {
    ...bold('largeText', Colors.goldColor),
    marginTop: 10 * scaleFactor,
    textAlign: 'center',
  },
  none: { ...plain('normalText'), textAlign: 'center' },
  card: {
    gap: 8 * scaleFactor,
    padding: 10 * scaleFactor,
    borderRadius: 5 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
  },
})
