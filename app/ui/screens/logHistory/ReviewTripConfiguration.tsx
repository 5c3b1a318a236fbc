/*
 * Shows the trip header of the reviewed day and, below it, a read-only summary of the driver, the
 * last location and the vehicle readings. TripHeaderScreen receives the log and the callbacks,
 * while DaySummary takes its values from the log alone. Numbers go through formatReading, and
 * dashes replace those it rejects.
 */
import type { LogHistoryRoutes } from 'app/actions/ui/routes'
import type { DailyLog } from 'app/models/ModelRegistry'
import { getFullName } from 'app/models/profile/User'
import { useAppSelector } from 'app/ui/hooks/store'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import {
  ReadOnlyField,
  SectionTitle,
  TripHeaderScreen,
} from 'app/ui/screens/shared/tripInformation'
import { scaleFactor } from 'app/ui/theme'
import { StyleSheet, View } from 'react-native'

interface ReviewTripConfigurationProps
  extends RouteParams<LogHistoryRoutes, 'ReviewTripConfiguration'> {
  onBack: () => unknown
  onConfirm: () => unknown
  onAddCoDriver: () => unknown
}

/** Shows the header of a past day's log. */
export function ReviewTripConfiguration(props: ReviewTripConfigurationProps) {
  // The day comes from the wizard's reviewLog state and not from the route. The log can be
  // undefined, in which case DaySummary is left out.
  const log = useAppSelector(
    ({ dailyLogs, wizard }) => dailyLogs.byDate[wizard.reviewLog?.logDate ?? ''],
  )
  return (
    <TripHeaderScreen {...props} title={'REVIEW TRIP\nCONFIGURATION'} log={log}>
      {log && <DaySummary log={log} />}
    </TripHeaderScreen>
  )
}

/** Shows what the log itself contains about the driver and the end of the day. */
function DaySummary({ log }: { log: DailyLog }) {
  // Both can be missing, hence the optional access below. The log must be a model instance and not
  // a plain copy, because getMilesDriven is a method.
  const { driver, currentVehicle: vehicle } = log
  // formatReading turns 1234.56 with 0 digits into "1235", and 12.34 with 1 digit into "12.3". A
  // reading of 0 is shown as "0", since only null leads to the dashes. A numeric string also gives
  // dashes, because Number.isFinite doesn't convert its argument.
  return (
    <>
      <ReadOnlyField title="DRIVER NAME" value={driver && getFullName(driver)} />
      <View style={styles.row}>
        <View style={styles.licence}>
          <ReadOnlyField title="DRIVER LICENSE NUMBER" value={driver?.licenseNumber} />
        </View>
        <View style={styles.state}>
          <ReadOnlyField title="STATE" value={driver?.state} />
        </View>
      </View>
      <SectionTitle text="END OF TRIP INFORMATION" />
      <ReadOnlyField title="LOCATION" value={log.currentLocationDescription} />
      <ReadOnlyField
        title="TOTAL VEHICLE MILES"
        value={formatReading(vehicle?.currentTotalVehicleMiles, 0) ?? '----'}
      />
      <ReadOnlyField
        title="TOTAL ENGINE HOURS"
        value={formatReading(vehicle?.currentTotalEngineHours, 1) ?? '---'}
      />
      <ReadOnlyField
        title="VEHICLE MILES DRIVEN TODAY"
        value={formatReading(log.getMilesDriven(), 0) ?? '---'}
      />
    </>
  )
}

/** Returns null if the reading isn't a number, which does occur in logs. */
const formatReading = (reading: unknown, digits: number) =>
  Number.isFinite(reading) ? Number(reading).toFixed(digits) : null

/**
 * The licence number gets two thirds of the width left after the gap, and the state gets one
 * third.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 12 * scaleFactor },
  licence: { flex: 2 },
  state: { flex: 1 },
})
